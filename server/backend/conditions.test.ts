import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { containing } from '../../src/backend/tables'
import { startBackend } from '../testBackend'
import { dateValue } from './time'

let backend: Awaited<ReturnType<typeof startBackend>>
const mark = randomUUID()
const made: string[] = []
const campOf = (creater: string) => ({ name: mark, code: '', creater: pointer('appUserInfo', creater) })
const pointer = (className: string, objectId: string) => ({ __type: 'Pointer', className, objectId })
const days = (count: number) => dateValue(new Date(Date.now() + count * 86_400_000))
const pianoCamp = { __type: 'Pointer', className: 'musicCamp', objectId: '' }

async function make(table: string, row: object): Promise<string> {
  const { objectId } = await backend.call('POST', `classes/${table}`, { body: row })
  made.push(`classes/${table}/${objectId}`)
  return objectId
}

beforeAll(async () => {
  // the hosted service must answer the same
  backend = await startBackend(process.env.BACKEND_URL)
  const teacher = await make('appUserInfo', { nickName: mark, role: '1' })
  pianoCamp.objectId = await make('musicCamp', campOf(teacher))
  const otherCamp = await make('musicCamp', campOf('nobody0001'))
  const common = { courseName: mark }
  await make('course', {
    ...common,
    musicianTag: '钢琴',
    courseDuration: 60,
    coursePrice: '95',
    camp: pianoCamp,
    teacherIdList: ['lin', 'wang'],
    studentIdList: [],
  })
  await make('course', {
    ...common,
    musicianTag: '小提琴',
    courseDuration: 45,
    coursePrice: '60',
    camp: pointer('musicCamp', otherCamp),
    teacherIdList: ['lin'],
    studentIdList: ['yu'],
    status: 'valid',
  })
  await make('course', {
    ...common,
    musicianTag: 'Horn',
    courseDuration: 5,
    coursePrice: '1000',
    teacherIdList: [],
    status: 'delete',
  })
})
afterAll(async () => {
  for (const path of made) await backend.call('DELETE', path)
  await backend.close()
})

it.each<[string, object, string]>([
  ['a number', { courseDuration: 60 }, '钢琴'],
  ['a text is no number', { courseDuration: '60' }, ''],
  ['a number is no text', { coursePrice: 95 }, ''],
  ['$ne holds without the column', { status: { $ne: 'delete' } }, '钢琴 小提琴'],
  ['a list column holds the text', { teacherIdList: 'lin' }, '钢琴 小提琴'],
  ['a list column equals the list', { teacherIdList: ['lin'] }, '小提琴'],
  ['an empty list is a value', { studentIdList: { $exists: true } }, '钢琴 小提琴'],
  ['a list with entries', { studentIdList: { $exists: true, $ne: [] } }, '小提琴'],
  ['no column', { studentIdList: { $exists: false } }, 'Horn'],
  ['between numbers', { courseDuration: { $gt: 5, $lte: 45 } }, '小提琴'],
  ['texts by character', { coursePrice: { $gte: '60' } }, '钢琴 小提琴'],
  ['texts are never below numbers', { coursePrice: { $lt: 100 } }, ''],
  ['a missing column is never below', { status: { $lt: 'z' } }, '小提琴 Horn'],
  ['$in', { musicianTag: { $in: ['钢琴', 'Horn'] } }, '钢琴 Horn'],
  ['$in of pointers', { camp: { $in: [pointer('musicCamp', 'x'), pianoCamp] } }, '钢琴'],
  ['$in of entries in a list', { teacherIdList: { $in: ['lin', 5] } }, '钢琴 小提琴'],
  ['$in minds the kind', { courseDuration: { $in: ['60', '{}'] } }, ''],
  ['a pattern anywhere', { musicianTag: { $regex: '琴' } }, '钢琴 小提琴'],
  ['a pattern minds the case', { musicianTag: { $regex: 'horn' } }, ''],
  ['a pattern at its place', { musicianTag: { $regex: '^.琴$' } }, '钢琴'],
  ['typed text with signs', { musicianTag: containing('钢琴(+)?') }, ''],
  ['an empty pattern', { musicianTag: { $regex: '' } }, '钢琴 小提琴 Horn'],
  ['a pointer', { camp: pianoCamp }, '钢琴'],
  ['a pointer is no id', { camp: 'x' }, ''],
  ['$inQuery', { camp: { $inQuery: { className: 'musicCamp', where: { name: mark } } } }, '钢琴 小提琴'],
  [
    '$inQuery within $inQuery',
    {
      camp: {
        $inQuery: {
          className: 'musicCamp',
          where: { creater: { $inQuery: { className: 'appUserInfo', where: { nickName: mark, role: '1' } } } },
        },
      },
    },
    '钢琴',
  ],
  ['$or beside a column', { $or: [{ courseDuration: 5 }, { courseDuration: 45 }], status: 'valid' }, '小提琴'],
  ['$and', { $and: [{ teacherIdList: 'lin' }, { teacherIdList: 'wang' }] }, '钢琴'],
  ['an empty $or', { $or: [] }, ''],
  ['made since yesterday', { createdAt: { $gt: days(-1), $lt: days(1) } }, '钢琴 小提琴 Horn'],
  ['made before yesterday', { updatedAt: { $lte: days(-1) } }, ''],
])('%s', async (_case, condition, names) => {
  const where = { $and: [{ courseName: mark }, condition] }
  const { results } = await backend.call('GET', 'classes/course', { query: { where, order: 'createdAt' } })
  expect(results.map((row: { musicianTag: string }) => row.musicianTag).join(' ')).toBe(names)
})

const inQuery = { $inQuery: { className: 'musicTrain', where: {} } }
it.each<[string, string, object | string, number]>([
  ['no JSON', 'course', '{"a":', 102],
  ['a broken pattern', 'course', { courseName: { $regex: '(' } }, 102],
  ['a pattern that takes for ever', 'course', { courseName: { $regex: '^([a-z]+.)+[A-Z]$' } }, 102],
  ['a walk through a dozen tables', 'album', { $or: Array(12).fill({ a: inQuery }) }, 102],
  ['a thousand questions in one', 'course', { $or: Array.from({ length: 300 }, (_, a) => ({ a })) }, 102],
  ['an unknown operator', 'course', { courseName: { $near: 1 } }, 102],
  ['a text compared with a time', 'course', { createdAt: { $gt: '2024-01-01 00:00:00' } }, 102],
  ['a pointer without id', 'course', { camp: { __type: 'Pointer', className: 'musicCamp' } }, 106],
  ['a date that is none', 'course', { createdAt: { $gt: { __type: 'Date', iso: 'yesterday' } } }, 107],
  ['a misspelt table', 'courses', {}, 101],
])('refuses %s', async (_case, table, where, code) => {
  const { error, ...answer } = await backend.call('GET', `classes/${table}`, { query: { where } })
  expect(answer).toEqual({ status: code === 101 ? 404 : 400, code })
  expect(error).toBeTruthy()
})
