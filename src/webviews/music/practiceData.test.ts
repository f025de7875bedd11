import { beforeEach, expect, it, vi } from 'vitest'
import { database, storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { getLocalSummary, initDatabase, insertUserInfo, selectNotUploadData } from '@/practice'
import { OsmdDataService, type PracticeRun } from './practiceData'

const audio = { pitchQueue: '/_documents/a.f', score: '/_documents/a.r', audio: '/_documents/a.mp3' }
const nothing = { pitchQueue: '', score: '', audio: '' }

const runOf = (change: Partial<PracticeRun> = {}): PracticeRun => ({
  musicId: 'Flute-ZYYYXY-1-1',
  musicScoreName: "D'accord 音阶",
  startDateTime: '2024-05-20 19:51:40',
  lastPlayed: '2024-05-20 20:00:00',
  playDuration: 100.004,
  duration: { phase1Duration: 0, phase2Duration: 10.126, phase3Duration: 0, phase4Duration: 90 },
  sectionRange: { start: 1, end: 4 },
  score: { average: 88, pitch: 90, tempo: 86 },
  count: { pitchError: 2, tempoError: 3, section: 4 },
  operatorHistory: '[]',
  fileDetail: nothing,
  recordHistory: [],
  ...change,
})

const signIn = (userId: string) => insertUserInfo({ objectId: 'o1', userId } as Parameters<typeof insertUserInfo>[0])

beforeEach(async () => {
  fakePhone()
  vi.useFakeTimers({ now: new Date(2024, 4, 20, 20), toFake: ['Date'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await initDatabase()
})

it('stores a run for the signed-in user, and the summary of the day', async () => {
  await signIn('u1')
  expect(await OsmdDataService.submitPracticeData(runOf(), audio)).toEqual({
    code: '0000',
    info: 'insert practice success',
  })
  const [row] = await selectNotUploadData()
  expect(row).toMatchObject({
    objectId: `local_${Date.now()}`,
    userId: 'u1',
    compositeScore: 88,
    mistakeTempo: 3,
    mistakePitch: 2,
    trainStartDate: '2024-05-20 20:00:00',
    timeStamp: '20:00:00',
    startDateTime: '2024-05-20 19:51:40',
    trainTimeBySec: 100,
    phase2Duration: 10.13,
    fieldRsvd2: "D'accord 音阶",
    fieldRsvd3: '[]',
    pitchRecord: audio.pitchQueue,
    scoreRecord: audio.score,
    playAudio: audio.audio,
  })
  expect(await getLocalSummary('u1')).toMatchObject([{ objectId: 'localu12024-05-20', maxScore: 88, sumCount: 1 }])
})

it.each([
  ['a take that ends before midnight', '2024-05-19 23:50:00', '2024-05-19 23:59:58', '2024-05-19'],
  ['a take over midnight', '2024-05-19 23:50:00', '2024-05-20 00:01:00', '2024-05-20'],
  ['one that waited for days', '2024-05-13 18:00:00', '2024-05-13 18:05:00', '2024-05-13'],
  ['one of an older version, which kept the beginning alone', '2024-05-13 18:00:00', undefined, '2024-05-13'],
])('counts %s on the day of its playing', async (_case, startDateTime, lastPlayed, day) => {
  await signIn('u1')
  await OsmdDataService.submitPracticeData(runOf({ startDateTime, lastPlayed }), audio)
  const trainStartDate = lastPlayed ?? startDateTime
  expect(await selectNotUploadData()).toMatchObject([{ trainStartDate, timeStamp: trainStartDate.slice(11) }])
  expect(await getLocalSummary('u1')).toMatchObject([{ summaryDate: day, sumCount: 1 }])
})

it.each([
  ['until the page was left', '2024-05-20 19:58:00', 100, 150, '2024-05-20 20:00:30'],
  ['up to the last playing when the app was closed', '2024-05-20 19:58:00', 100, 120, undefined],
  ['at most twice the time played', '2024-05-20 19:51:40', 100, 200, '2024-05-21 08:00:00'],
  ['as the time played when the clock was set back', '2024-05-20 21:00:00', 100, 100, undefined],
  ['half a minute when nothing was played', '2024-05-20 19:51:40', 0, 30, '2024-05-20 20:00:00'],
])('counts the stay %s', async (_case, startDateTime, playDuration, seconds, leftAt) => {
  vi.setSystemTime('2024-05-23 08:00:00')
  const run = runOf({ startDateTime, playDuration, leftAt })
  await OsmdDataService.submitPracticeData(run, nothing)
  expect(run.stayDuration).toBe(seconds)
  expect(await selectNotUploadData()).toMatchObject([{ stayTimeBySec: seconds, userId: '' }])
})

it.each([
  ['a judged run, also without its recording', 88, 88],
  ['none where nothing was judged', 0, -1],
])('gives a score to %s', async (_case, average, compositeScore) => {
  await OsmdDataService.submitPracticeData(runOf({ score: { average, pitch: 0, tempo: 0 } }), nothing)
  expect(await selectNotUploadData()).toMatchObject([{ compositeScore, playAudio: '' }])
})

it('does not store a run twice whose summary failed at first', async () => {
  await signIn('u1')
  const run = runOf()
  const rename = (from: string, to: string) =>
    database.execute('tolvData', { sql: `ALTER TABLE ${from} RENAME TO ${to}` })
  await rename('SUMMARYLIST', 'AWAY')
  expect(await OsmdDataService.submitPracticeData(run, audio)).toMatchObject({ code: '0001' })
  await rename('AWAY', 'SUMMARYLIST')
  vi.setSystemTime(Date.now() + 5000)
  const cached = JSON.parse(JSON.stringify(run))
  expect(await OsmdDataService.submitPracticeData(cached, audio)).toMatchObject({ code: '0000' })
  expect(await selectNotUploadData()).toHaveLength(1)
  expect(await getLocalSummary('u1')).toMatchObject([{ sumCount: 1 }])
})

it.each([
  ['u1', 'u1'],
  ['../u1', String(new Date(2024, 4, 20, 20).getTime())],
])('names recordings after the user %s', async (userId, prefix) => {
  await signIn(userId)
  await OsmdDataService.init()
  expect(storage.get('AUDIO_PREFIX')).toBe(prefix)
})
