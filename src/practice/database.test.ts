/*
 * Checks the practice tables and the SQL helpers by running real statements and reading the rows
 * back. Every test begins with `initDatabase`, which keeps existing rows, as one test demands. The
 * tests still count on tables free of earlier rows: two of them insert an album with the id `a`,
 * and whole tables are compared.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { executeAll, executeSql, initDatabase, selectSql } from './database'
import { TABLES } from './schema'

beforeEach(async () => {
  // Keeps the log quiet where tests provoke failing statements.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await initDatabase()
})

describe('the tables', () => {
  // Table, number of columns, and some names by their index from 0. The highest index is the last
  // column: 40 of 41 in `TRAINLIST`.
  it.each([
    ['TRAINLIST', 41, { 0: 'objectId', 9: 'minutiaStartIndex', 13: 'userId', 22: 'stayTimeBySec', 40: 'fieldRsvd9' }],
    ['STUDENTTRAINLIST', 43, { 1: 'musicScoreId', 2: 'teacherId', 14: 'studentId', 42: 'querytime' }],
    ['SUMMARYLIST', 28, { 16: 'lastTrainUpDateTime', 17: 'updatedAt', 27: 'querytime' }],
    ['MUSICLIST', 13, { 12: 'createDate' }],
    ['SPECIAL_INFO', 3, { 2: 'createtime' }],
    ['ALBUMLIST', 10, { 9: 'createDate' }],
  ] as const)('%s has %s columns in their order', async (table, count, places) => {
    const columns = (await selectSql<{ name: string }>(`PRAGMA table_info(${table})`)).map((column) => column.name)
    expect(columns).toHaveLength(count)
    expect(columns).toMatchObject(places)
    // Ties the real table to `TABLES` in full, where the places above are only samples.
    expect(columns).toEqual(TABLES[table])
  })

  it('survive another start with their rows', async () => {
    // The quote and the question mark would break the statement if values were pasted into its
    // text instead of bound.
    await executeSql('INSERT INTO SPECIAL_INFO (label, info) VALUES (?, ?)', ['USER_INFO', "it's ? fine"])
    await initDatabase()
    const [row] = await selectSql('SELECT * FROM SPECIAL_INFO')
    expect(row).toEqual({
      label: 'USER_INFO',
      info: "it's ? fine",
      createtime: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
    })
  })
})

it('keeps missing values as the empty text, and values in the form they came in', async () => {
  // Four placeholders get three values: the null and the absent fourth both end as the empty text,
  // while 7 stays a number.
  await executeSql('INSERT INTO ALBUMLIST (albumId, albumName, author, createDate) VALUES (?, ?, ?, ?)', ['a', null, 7])
  expect(await selectSql('SELECT albumName, author, createDate FROM ALBUMLIST')).toEqual([
    { albumName: '', author: 7, createDate: '' },
  ])
})

it('rejects failed writes and keeps the rows that were there', async () => {
  const insert = (id: string, name: string) => ({
    sql: 'INSERT INTO ALBUMLIST (albumId, albumName) VALUES (?, ?)',
    values: [id, name],
  })
  await executeAll([insert('a', 'first')])
  // `b` alone would succeed, but the second insert meets the existing `a`. Finding just `first`
  // afterwards proves that the batch is undone as a whole and `a` isn't overwritten.
  await expect(executeAll([insert('b', 'new'), insert('a', 'second')])).rejects.toBeDefined()
  expect(await selectSql('SELECT albumName FROM ALBUMLIST')).toEqual([{ albumName: 'first' }])
})

it('answers no rows when a select fails', async () => {
  // Unlike a write, a failed select doesn't reject, so callers can't tell it from an empty table.
  expect(await selectSql('SELECT * FROM nothing')).toEqual([])
})
