import { isDeepStrictEqual } from 'node:util'
import { beforeAll, expect, it, vi } from 'vitest'
import { pointer, type TableName } from '../../src/data/backend'
import { TABLE_NAMES } from '../backend/tables'
import { isPointer, type Fields } from '../backend/values'
import { testServer } from '../testServer'

const { store, phoneOf } = await testServer()
beforeAll(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))

const OF_EACH = 12
/** Rows of others from all over a table. */
function rowsOfOthers(table: TableName, own: string[]) {
  const rows = store.all(table).filter((row) => !own.some((id) => JSON.stringify(row).includes(id)))
  return rows.filter((_row, i) => i % Math.ceil(rows.length / OF_EACH) === 0)
}

function other(value: unknown): unknown {
  if (isPointer(value)) {
    const row = store.all(value.className as TableName).find(({ objectId }) => objectId !== value.objectId)
    return row ? pointer(value.className as TableName, row.objectId) : null
  }
  if (Array.isArray(value)) return []
  if (typeof value === 'number') return value + 1
  return value === 'valid' ? 'delete' : `${String(value)}x`
}

it.each<[string, string, string[], boolean?]>([
  ['a pupil without a camp', '13800000014', ['student007']],
  ['a pupil of the camp', '13800000011', ['student006']],
  ['a teacher who has just joined the camp', '13800000013', ['teacher004'], true],
])('leaves the rows of others as they are, whatever %s tries', async (_who, phone, own, joins) => {
  const room = { boardRoomUUID: '', code: 'x', name: '', remarkName: '', status: 'valid' } as const
  const [userInfo, campInfo] = [pointer('appUserInfo', own[0]!), pointer('musicCamp', 'cb46765657')]
  if (joins) store.create('campMember', { ...room, userInfo, campInfo })
  const ask = await phoneOf(phone)
  const changed = new Set<string>()
  for (const table of TABLE_NAMES)
    for (const row of rowsOfOthers(table, [...own, phone])) {
      const { objectId, createdAt: _created, updatedAt: _updated, ...columns } = row as typeof row & Fields
      for (const [name, value] of Object.entries(columns)) {
        await ask('PUT', `${table}/${objectId}`, { [name]: other(value) })
        if (isDeepStrictEqual((store.get(table, objectId) as unknown as Fields)[name], value)) continue
        changed.add(`${table}.${name}`)
        store.update(table, objectId, { [name]: value })
      }
      if ((await ask('DELETE', `${table}/${objectId}`)).msg) changed.add(`${table} goes`)
    }
  expect([...changed]).toEqual([])
})
