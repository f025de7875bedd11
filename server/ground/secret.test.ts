import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { ownSecret } from './secret'

const dataDir = mkdtempSync(join(tmpdir(), 'secret-'))
afterAll(() => rmSync(dataDir, { recursive: true }))

it('keeps a secret, and makes one anew that a full disk has cut off', () => {
  const path = join(dataDir, 'media.secret')
  writeFileSync(path, '')
  const secret = ownSecret(dataDir, 'media')
  expect(secret).toMatch(/^[\da-f]{64}$/)
  expect([ownSecret(dataDir, 'media'), readFileSync(path, 'utf8')]).toEqual([secret, secret])
})
