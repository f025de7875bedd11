import { beforeEach, expect, it } from 'vitest'
import { storage, type UserInfo } from '@/phone'
import * as practice from '.'

const run = {
  objectId: 's1',
  id: 'Flute-ZYYYXY-1-1',
  userId: 'student',
  compositeScore: 80,
  stayTimeBySec: 61,
  minutiaStartIndex: 1,
  minutiaEndIndex: 4,
  trainTimeBySec: 50,
  mistakePitch: 1,
  mistakeTempo: 2,
  trainStartDate: '2024-05-20 09:00:00',
  updatedAt: '2024-05-20 09:00:05',
  fieldRsvd3: '[{"mode":"EVALUATION"}]',
} as practice.PulledRun
const signIn = (objectId: string) => storage.set('TOLV_USER_INFO', { objectId } as UserInfo)

beforeEach(async () => {
  await practice.initDatabase()
  signIn('teacher')
  await practice.insertNewStudentTrain(run)
  const later = { trainStartDate: '2024-05-20 10:00:00', updatedAt: '2024-05-20 10:00:05' }
  await practice.insertNewStudentTrain({ ...run, ...later, objectId: 's2', stayTimeBySec: 30 })
})

it("shows a student's day with its takes", async () => {
  const runs = await practice.searchStudentTrainListOrderByDayMusicScore('2024-05-20', 'student')
  expect(runs.map((run) => run.objectId)).toEqual(['s2', 's1'])
  expect(runs[1]).toMatchObject({ musicScoreId: run.id, minutiacount: 4, stayTime: 2, recordHistory: run.fieldRsvd3 })
})

it('tells each teacher how far the own copies reach', async () => {
  expect(await practice.searchLastTimeStudentTrain('student')).toEqual([{ updatedAt: '2024-05-20 10:00:05' }])
  signIn('another teacher')
  expect(await practice.searchLastTimeStudentTrain('student')).toEqual([])
})

it("adds up a student's month", async () => {
  const day = { musicScoreId: run.id, date: '2024-05-20', stayTime: 3, minutiacount: 8, score: 80, trainTimeBySec: 100 }
  expect(await practice.searchStudentTrainOrderByDay('2024-05', 'student')).toEqual([day])
  expect(await practice.searchStudentTrainOrderByDayMusicScore('2024-05', 'student')).toMatchObject([
    { ...day, mistakePitch: 2, mistakeTempo: 4, count: 2 },
  ])
  expect(await practice.selectStudentNewTranList()).toMatchObject([{ dayDate: '2024-05-20', studentId: 'student' }])
})
