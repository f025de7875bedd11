import { expect, it, vi } from 'vitest'
import type { Send } from './send'
import { live, tablesOver } from './tables'

const same = { lessonDate: '2027-01-04', ...live }
const slot = { ...same, status: 'valid', lessonStartTime: '16:00', length: 30, volume: 1, memberCount: 0 } as const
const people = { teacherIdList: [], teacherInfoList: [], studentIdList: [], studentInfoList: [] }

/** A backend whose line answers each creation only after `copies` of it have arrived. */
function over(copies: number, rows: { objectId: string; createdAt: string }[] = []) {
  const removed: string[] = []
  const send = vi.fn(async (path: string, method: string) => {
    if (method === 'GET') return { results: [...rows] }
    if (method === 'DELETE') return (removed.push(path.split('/').at(-1)!), { msg: 'ok' })
    for (let i = 0; i < copies; i++) rows.unshift({ objectId: `row${i}`, createdAt: '2027-01-01 10:00:00' })
    return rows[0]
  })
  return { removed, ...tablesOver(send as unknown as Send) }
}

it.each([
  ['a new row', 1, [], 'row0', []],
  ['one that the browser sent three times', 3, [], 'row0', ['row1', 'row2']],
  ['one that an earlier try brought', 1, [{ objectId: 'before', createdAt: '2026-12-31 10:00:00' }], 'before', []],
])('creates once: %s', async (_what, copies, rows, kept, gone) => {
  const { createOnce, removed } = over(copies, rows)
  expect((await createOnce('appointmentLesson', { ...slot, ...people }, same)).objectId).toBe(kept)
  expect(removed).toEqual(gone)
})

it('compares columns only with what they can hold', () => {
  const { find } = over(1)
  // @ts-expect-error a column that the table lacks
  void find('course', { where: { courseTitle: '长笛' } })
  // @ts-expect-error minutes are a number
  void find('course', { where: { courseDuration: '30' } })
  // @ts-expect-error an id is no pointer
  void find('course', { where: { camp: 'camp000002' } })
  void find('course', { where: { courseDuration: { $gt: 20 }, teacherIdList: 'teacher001' } })
})
