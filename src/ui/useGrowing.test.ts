import { expect, it, vi } from 'vitest'
import { useGrowing } from './useGrowing'

const rowsOf = (length: number) => Array.from({ length }, (_, i) => ({ objectId: `row${i}` }))

/** A list on the server, which others may change. */
function listOf(length: number) {
  const there = rowsOf(length)
  const ask = vi.fn(async ({ skip, limit }: { skip: number; limit: number }) => ({
    results: there.slice(skip, skip + limit),
    count: there.length,
  }))
  return { there, ask, list: useGrowing(ask) }
}

it('asks for what is seen, for more at its end, and for nothing twice', async () => {
  const { there, ask, list } = listOf(45)
  await list.load()
  expect([list.rows.value, list.hasMore.value]).toEqual([there.slice(0, 20), true])
  await Promise.all([list.more(), list.more()])
  expect(list.rows.value).toEqual(there.slice(0, 40))
  await list.more()
  await list.more()
  expect([list.rows.value, list.hasMore.value]).toEqual([there, false])
  expect(ask.mock.calls.map(([{ skip }]) => skip)).toEqual([0, 19, 39])
})

it('stays as long as it was when it is loaded again, however far somebody has scrolled', async () => {
  const { there, ask, list } = listOf(300)
  await list.load()
  for (let i = 0; i < 11; i++) await list.more()
  ask.mockClear()
  there[0] = { objectId: 'changed' }
  await list.load()
  expect(list.rows.value).toEqual(there.slice(0, 240))
  expect(ask.mock.calls).toHaveLength(3)
})

it.each<[string, (world: ReturnType<typeof listOf>) => void]>([
  ['others have deleted a row', ({ there }) => void there.splice(3, 1)],
  ['others have put one before it', ({ there }) => void there.unshift({ objectId: 'new' })],
  ['one went and one came', ({ there }) => void there.push(...there.splice(3, 1))],
  [
    'somebody deletes one while more is on its way',
    ({ there, list }) => {
      there.splice(5, 1)
      list.drop('row5')
    },
  ],
])('misses no row and shows none twice when %s', async (_what, change) => {
  const world = listOf(60)
  await world.list.load()
  const reading = world.list.more()
  change(world)
  await reading
  await world.list.more()
  await world.list.more()
  expect(world.list.rows.value).toEqual(world.there)
})

it('shows no row again that was deleted while the list was read anew', async () => {
  const { there, ask, list } = listOf(30)
  await list.load()
  const answers = { results: there.slice(0, 20), count: 30 }
  ask.mockResolvedValueOnce(answers)
  const reading = list.load()
  there.splice(5, 1)
  list.drop('row5')
  await reading
  expect(list.rows.value).toEqual(there.slice(0, 19))
  await list.more()
  expect([list.rows.value, list.hasMore.value]).toEqual([there, false])
})

it('keeps what is there when the line breaks, and goes on from there', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { there, ask, list } = listOf(30)
  await list.load()
  ask.mockRejectedValueOnce(new Error('offline'))
  await list.more()
  expect([list.rows.value, list.failed.value]).toEqual([there.slice(0, 20), true])
  await list.more()
  expect([list.rows.value, list.failed.value]).toEqual([there, false])
})
