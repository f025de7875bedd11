import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { openStore } from './backend/store'

/** An empty store for one file of tests, and the folder in which it lies. */
export function testStore() {
  const dataDir = mkdtempSync(join(tmpdir(), 'store-'))
  const store = openStore({ dataDir })
  afterAll(() => {
    store.close()
    rmSync(dataDir, { recursive: true })
  })
  return { dataDir, store }
}
