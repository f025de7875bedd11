import { existsSync } from 'node:fs'
import { resolve } from 'node:path'

/** The path of a file below `src/`. One that was moved would drop out without a word, and the start get slower. */
export function source(file: string) {
  const path = resolve(import.meta.dirname, '../../src', file)
  if (existsSync(path)) return path
  throw new Error(`tools/build names src/${file}, which isn't there any more`)
}

/** What a start of the app asks for by and by. */
export const FIRST_FILES = [
  'app/app.ts',
  'data/catalogue/index.ts',
  'data/handPosition.ts',
  'pages/launchPage/launchPage.vue',
  'pages/index/index.vue',
].map(source)
