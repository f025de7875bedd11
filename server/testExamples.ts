import { cpSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { openStore } from './backend/store'
import { readSettings } from './ground/settings'
import { seed } from './seed/seed'

/**
 * For tests that begin anew with the example people: answers a folder with their data at each call. They are written once
 * for a file of tests, since that takes fifty times as long as a copy.
 */
export async function testExamples(): Promise<() => string> {
  const folder = mkdtempSync(join(tmpdir(), 'examples-'))
  afterAll(() => rmSync(folder, { recursive: true }))
  const dataDir = join(folder, 'written')
  mkdirSync(dataDir)
  const settings = readSettings({ DATA_DIR: dataDir })
  const store = openStore(settings)
  await seed(store, settings)
  store.close()
  let copies = 0
  return () => {
    const copy = join(folder, `${++copies}`)
    cpSync(dataDir, copy, { recursive: true })
    return copy
  }
}
