import { beforeEach, describe, expect, it } from 'vitest'
import type { Database, Statement } from './contract'
import { memoryDatabase } from './memory'

const place = { name: 'tolvData', path: '_doc/tolvData.db' }
let database: Database
const execute = (...statements: Statement[]) => database.execute('tolvData', ...statements)
const select = (sql: string, values?: Statement['values']) => database.select('tolvData', { sql, values })

beforeEach(async () => {
  ;({ database } = memoryDatabase())
  await database.open(place)
  await execute({ sql: 'CREATE TABLE runs (objectId UNIQUE, score, note)' })
})

const insert = (...values: NonNullable<Statement['values']>) => ({ sql: 'INSERT INTO runs VALUES (?, ?, ?)', values })

describe('database', () => {
  it.each([
    ['texts as they are', ["it's", 'a ? and "b"', '音阶'], ["it's", 'a ? and "b"', '音阶'], 'text text text'],
    ['whole numbers as integers', [3, 1_790_000_000_000, -1], [3, 1_790_000_000_000, -1], 'integer integer integer'],
    ['other numbers as reals', [0.5, 1.25, 1e-3], [0.5, 1.25, 0.001], 'real real real'],
    ['booleans as 1 and 0', [true, false, true], [1, 0, 1], 'integer integer integer'],
    ['absent and null as the empty text', [undefined, null], ['', '', ''], 'text text text'],
    ['no surplus values', ['a', 'b', 'c', 'd'], ['a', 'b', 'c'], 'text text text'],
  ])('stores %s', async (_, values, stored, types) => {
    await execute(insert(...values))
    const [row] = await select(
      "SELECT *, typeof(objectId) || ' ' || typeof(score) || ' ' || typeof(note) AS types FROM runs",
    )
    expect(row).toEqual({ objectId: stored[0], score: stored[1], note: stored[2], types })
  })

  it('keys rows by the column text as written, and aggregates nothing to null', async () => {
    expect(await select('SELECT COUNT(*), SUM(score), max(score) AS best FROM runs')).toEqual([
      { 'COUNT(*)': 0, 'SUM(score)': null, best: null },
    ])
  })

  it('keeps nothing of an execute that fails, and goes on', async () => {
    await execute(insert('a', 1))
    const failing = execute(insert('b', 2), insert('a', 3), insert('c', 4))
    await expect(failing).rejects.toMatchObject({ code: 'failed', message: /UNIQUE constraint failed: runs.objectId/ })
    expect(await select('SELECT objectId, score FROM runs')).toEqual([{ objectId: 'a', score: 1 }])
  })

  it('runs statements in the order of the calls, awaited or not', async () => {
    void execute(insert('a', 1))
    void execute({ sql: 'UPDATE runs SET score = score * 10' })
    void execute({ sql: 'UPDATE runs SET score = score + 5' })
    expect(await select('SELECT score FROM runs')).toEqual([{ score: 15 }])
  })

  it("takes the phone's time and rounds halves away from zero", async () => {
    const [row] = await select("SELECT datetime(0, 'unixepoch', 'localtime') AS time, round(2.5) AS up")
    expect(row).toEqual({ time: '1970-01-01 08:00:00', up: 3 })
  })

  it('says so when it is not open, or the statement is wrong', async () => {
    await expect(select('SELECT * FROM nowhere')).rejects.toMatchObject({ message: /no such table: nowhere/ })
    await database.close('tolvData')
    expect(await database.isOpen(place)).toBe(false)
    await expect(select('SELECT 1')).rejects.toMatchObject({ code: 'failed', message: /not open/ })
  })
})
