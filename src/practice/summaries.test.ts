import { beforeEach, expect, it, vi } from 'vitest'
import * as practice from '.'
import { saveRun } from './fakeRuns'

const today = '2024-05-20'
const fromServer = { objectId: 's1', userId: 'u1', summaryDate: today, updatedAt: `${today} 12:00:00`, sumCount: 9 }
const summary = fromServer as practice.SummaryRow

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2024, 4, 20, 20), toFake: ['Date'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await practice.initDatabase()
})

it('adds up the runs of each day of the user', async () => {
  const modes = { phase1Duration: 61, phase2Duration: 1, phase3Duration: 60, phase4Duration: 0 }
  await saveRun('09:00:00', { ...modes, stayTimeBySec: 30, compositeScore: 80, pitchScore: 90, mistakeTempo: 1 })
  await saveRun('10:00:00', { ...modes, stayTimeBySec: 61, pitchScore: 170, fieldRsvd2: '练习曲', mistakeTempo: 2 })
  await saveRun('11:00:00', { userId: 'u2' })
  await saveRun('2024-05-19 10:00:00')

  const [summary, ...more] = await practice.CreateSummaryToday('u1')
  expect(more).toEqual([])
  expect(summary).toEqual({
    userId: 'u1',
    summaryDate: today,
    lastTrainScoreName: '练习曲',
    maxScore: 80,
    [practice.DAY_POSSIBLE]: '90',
    sumCount: 2,
    sumMinutia: 8,
    sumStayTime: 3,
    sumTrainTime: 2,
    sumSingTime: 4,
    sumFollowTime: 2,
    sumPracticeTime: 2,
    sumEvaluationTime: 0,
    sumMistakeDuration: 0,
    sumMistakePitch: 0,
    sumMistakeTempo: 3,
    lastTrainUpDateTime: `${today} 10:00:00`,
    lastTrainStartDate: `${today} 10:00:00`,
  })
  expect((await practice.CreateSummary('u1')).map((day) => day.summaryDate).sort()).toEqual(['2024-05-19', today])
})

it("keeps today's summary in step, and marks it for upload when it changes", async () => {
  await practice.syncCreateSummaryToday('u1')
  expect(await practice.getLocalSummary('u1')).toEqual([])

  await saveRun('09:00:00')
  await practice.syncCreateSummaryToday('u1')
  const localId = `localu1${today}`
  const [summary] = await practice.selectNotUploadSummary('u1')
  expect(summary).toMatchObject({ objectId: localId, sumCount: 1, updatedAt: '' })

  await practice.updateSummaryAfterUpload({ ...summary!, ...fromServer }, localId)
  await practice.syncCreateSummaryToday('u1')
  expect(await practice.selectNotUploadSummary('u1')).toEqual([])

  await saveRun('10:00:00')
  await practice.syncCreateSummaryToday('u1')
  expect(await practice.getLocalSummaryToday('u1')).toMatchObject([{ objectId: localId, sumCount: 2, updatedAt: '' }])

  // the server's clock, which dated the last one, is ahead
  await saveRun('09:59:00')
  await practice.syncCreateSummaryToday('u1')
  expect(await practice.getLocalSummaryToday('u1')).toMatchObject([{ sumCount: 3 }])
})

it('reckons an earlier day anew, unless more was known of it', async () => {
  const yesterday = '2024-05-19'
  const count = async () => (await practice.getLocalSummary('u1')).map((day) => [day.summaryDate, day.sumCount])
  await practice.insertaSummaryBySummary({ ...summary, summaryDate: yesterday, sumCount: 2 }, true)
  for (const [at, known] of [
    ['08:00:00', 2],
    ['09:00:00', 2],
    ['10:00:00', 3],
  ] as const) {
    await saveRun(`${yesterday} ${at}`)
    await practice.syncCreateSummaryToday('u1', yesterday)
    expect(await count()).toEqual([[yesterday, known]])
  }
})

it('has one summary for a day, also when the server has two', async () => {
  await practice.insertaSummaryBySummary(summary, true)
  await expect(
    practice.insertaSummaryBySummary({ ...summary, objectId: 's2', sumCount: 1 }, true),
  ).rejects.toBeDefined()
  await practice.insertaSummaryBySummary({ ...summary, objectId: 's3', userId: 'u2' }, true)
  expect(await practice.getLocalSummary('u1')).toMatchObject([fromServer])
})

it('leaves out what was never uploaded when it tells what the server knows', async () => {
  const range = () => practice.getSummaryRangeByUserId('u1')
  await practice.insertaSummaryBySummary({ ...summary, summaryDate: '2024-05-19' })
  expect(await range()).toEqual({ max: null, min: null })
  await practice.insertaSummaryBySummary(summary, true)
  expect(await range()).toEqual({ max: summary.updatedAt, min: summary.updatedAt })
})
