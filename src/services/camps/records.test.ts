import { expect, it } from 'vitest'
import { OFFICIAL_CAMP } from '@/data/camps'
import { backendDate, create } from '../request'
import { testPhone, testServer } from '../testing/testPhone'
import { getAllLessonRecord, getCampLessonRecord, submitLessonCommitByLessonRecordId } from './records'
import { toCourse, toLesson, toUser } from './pointers'

const server = testServer()

it('keeps what older records say of a lesson, until its pupil says it anew', async () => {
  await testPhone(server.address, 'student001').use()
  const records = async () => (await getCampLessonRecord(1, OFFICIAL_CAMP.objectId, 'student')).data!
  const ratingsOf = async (id: string) => (await records()).find(({ objectId }) => objectId === id)?.ratings
  expect(await ratingsOf('record0001')).toEqual([expect.objectContaining({ studentId: 'student001', score: 5 })])
  expect(await ratingsOf('record0002')).toEqual([])

  const commentDetail = { comment: '', message: '谢谢', tagList: ['很有耐心'] }
  for (const [lessonRecordId, score] of Object.entries({ record0001: 3, record0002: 4 })) {
    await submitLessonCommitByLessonRecordId({ lessonRecordId, score, commentDetail, commentRole: 'student' })
    expect(await ratingsOf(lessonRecordId)).toEqual([
      expect.objectContaining({ studentId: 'student001', score, ...commentDetail }),
    ])
  }
})

it('takes the notes of teachers for no lessons', async () => {
  await testPhone(server.address, 'student001').use()
  const { data } = await getCampLessonRecord(1, OFFICIAL_CAMP.objectId, 'student')
  expect(data!.length).toBeGreaterThan(0)
  expect(data!.filter(({ lesson }) => !lesson)).toEqual([])
})

it('finds all that was held on a day, from midnight to midnight, also on the last of a month', async () => {
  await testPhone(server.address, 'service001', { role: '1' }).use()
  const ids: Record<string, string> = {}
  for (const time of ['2026/01/30 23:59:59', '2026/01/31 00:00:00', '2026/01/31 23:59:59', '2026/02/01 00:00:00']) {
    const people = { teacher: toUser('teacher001'), studentIdList: ['student001'], studentInfoList: [] }
    const about = { lesson: toLesson('none'), course: toCourse('course0001'), startDate: backendDate(new Date(time)) }
    ids[(await create('lessonRecord', { ...people, ...about })).objectId] = time
  }
  const found = await getAllLessonRecord(1, '2026-01-31', '')
  expect(found.data?.map(({ objectId }) => ids[objectId])).toEqual(['2026/01/31 23:59:59', '2026/01/31 00:00:00'])
})
