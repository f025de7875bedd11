import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { TableName } from '../../src/data/backend'
import { openStore, type Store } from '../backend/store'
import { createUsers } from '../backend/users'
import { isFields, isPointer } from '../backend/values'
import { readSettings } from '../settings'
import { seed } from './seed'

const dataDir = mkdtempSync(join(tmpdir(), 'seed-'))
const settings = { ...readSettings({}), dataDir }
const TABLES: TableName[] = ['_User', 'appUserInfo', 'userApplication', 'musicRefererInfo', 'musicTrain', 'SummaryList']
TABLES.push('musicScore', 'album', 'findPageData', 'version')
let store: Store

beforeAll(async () => {
  store = openStore(settings)
  await seed(store, settings)
})
afterAll(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

const rows = () => TABLES.flatMap((table) => store.find(table, { limit: 500 }))
/** Every value within a row, however deep. */
const within = (value: unknown): unknown[] =>
  Array.isArray(value) || isFields(value) ? [value, ...Object.values(value).flatMap(within)] : [value]

it('leaves no pointer, picture or clip without its target', () => {
  const values = rows().flatMap(within)
  const pointers = values.filter(isPointer)
  expect(pointers.length).toBeGreaterThan(0)
  expect(pointers.filter(({ className, objectId }) => !store.get(className, objectId))).toEqual([])

  const texts = new Set(values.filter((value) => typeof value === 'string'))
  const missing = (start: string, folder: string) =>
    [...texts].filter((text) => text.startsWith(start) && !existsSync(join(folder, text)))
  expect([...missing('/static/', 'public'), ...missing('/media/', dataDir)]).toEqual([])
})

it('writes once, under ids of 10 characters', async () => {
  const before = rows()
  expect(before.filter(({ objectId }) => objectId.length !== 10)).toEqual([])
  await seed(store, settings)
  expect(rows()).toEqual(before)
})

it('gives the accounts the password of the settings, whenever that changes', async () => {
  const signIn = (password: string) => () => createUsers(store, settings).signIn({ username: '13800000002', password })
  expect(signIn('123456')).not.toThrow()
  await seed(store, { ...settings, password: 'another' })
  expect(signIn('another')).not.toThrow()
  expect(signIn('123456')).toThrow()

  store.update('_User', 'login00002', { password: 'her own' })
  await seed(store, { ...settings, password: 'another' })
  expect(signIn('her own')).not.toThrow()
})
