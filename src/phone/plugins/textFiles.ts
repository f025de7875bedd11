import { worked } from '@/data/worked'
import type { Files } from '../files/contract'
import type { TextFiles } from './contract'

export function textFiles(files: Files, decipher: (text: string) => Promise<string>): TextFiles {
  let open: { path: string; text: string } | undefined

  const written = (path: string, text: string) => worked(files.write(path, text))

  return {
    async openFile(path) {
      open = { path, text: '' }
      await files.write(path, '')
    },
    async writeText(path, piece) {
      if (open?.path !== path) return false
      open.text += piece
      return true
    },
    async closeFile() {
      const done = open
      open = undefined
      if (done) await files.write(done.path, done.text)
    },
    writeTextstrText2Write: written,
    readAsText: async (path) => JSON.stringify({ strText: await files.readText(path) }),
    readDecodeAsText: async (path) => decipher(await files.readText(path)),
  }
}
