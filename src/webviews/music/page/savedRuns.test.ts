// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { database, storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import {
  getLocalSummary,
  initDatabase,
  insertBmobTrainDataItem,
  insertUserInfo,
  selectNotUploadData,
  type PulledRun,
} from '@/practice'
import type { PracticeRun } from '../practiceData'
import { cacheRun, storeCachedRuns } from './savedRuns'

const run = (startDateTime: string, userId = 'u1'): PracticeRun => ({
  musicId: 'Flute-1',
  musicScoreName: '音阶',
  startDateTime,
  userId,
  playDuration: 10,
  duration: { phase1Duration: 10, phase2Duration: 0, phase3Duration: 0, phase4Duration: 0 },
  sectionRange: { start: -1, end: -1 },
  score: { average: 0, pitch: 0, tempo: 0 },
  count: { pitchError: 0, tempoError: 0, section: 0 },
  fileDetail: { pitchQueue: '', score: '', audio: '' },
  recordHistory: [],
})
const [EARLY, LATE] = ['2024-05-20 10:00:00', '2024-05-20 11:00:00'] as const

const stored = async () => (await selectNotUploadData()).map(({ startDateTime }) => startDateTime)
const waiting = () => storage.get('PRACTICE_DETAIL_CACHE')!.map(({ startDateTime }) => startDateTime)
const signIn = (userId: string) => insertUserInfo({ objectId: 'o1', userId } as Parameters<typeof insertUserInfo>[0])

beforeEach(async () => {
  vi.restoreAllMocks()
  fakePhone()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await initDatabase()
  await signIn('u1')
})

it('stores each run once, and the visit that goes on not yet', async () => {
  for (const start of [EARLY, LATE, LATE]) cacheRun(run(start))
  await Promise.all([storeCachedRuns(LATE), storeCachedRuns(LATE)])
  expect([await stored(), waiting()]).toEqual([[EARLY], [LATE]])
  await storeCachedRuns()
  expect([await stored(), waiting()]).toEqual([[LATE, EARLY], []])
})

it('knows a run again that was stored before the page could forget it', async () => {
  cacheRun(run(EARLY))
  await storeCachedRuns()
  cacheRun(run(EARLY))
  await storeCachedRuns()
  expect([await stored(), waiting()]).toEqual([[EARLY], []])
})

it('leaves a run to a later page where its own was closed before the database came', async () => {
  cacheRun(run(EARLY))
  vi.stubGlobal('closed', true)
  await storeCachedRuns()
  expect([await stored(), waiting()]).toEqual([[], [EARLY]])
  vi.unstubAllGlobals()
  await storeCachedRuns()
  expect([await stored(), waiting()]).toEqual([[EARLY], []])
})

it('takes the run of another phone for no run of its own', async () => {
  const [objectId, updatedAt] = ['server0001', LATE]
  const hers = { objectId, updatedAt, id: 'Flute-1', userId: 'u1', startDateTime: EARLY, trainTimeBySec: 10 }
  await insertBmobTrainDataItem(hers as PulledRun)
  cacheRun({ ...run(EARLY), operatorHistory: '["2,0,4,10.001"]' })
  await storeCachedRuns()
  expect([await stored(), waiting()]).toEqual([[EARLY], []])
})

it('stores each run for its player, though somebody else has signed in since, in the same moment', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(1_700_000_000_000)
  for (const [start, userId] of [
    [EARLY, 'u2'],
    [LATE, 'u1'],
  ])
    cacheRun(run(start!, userId))
  await storeCachedRuns()
  expect(await selectNotUploadData()).toMatchObject([{ userId: 'u1' }, { userId: 'u2' }])
  expect([await getLocalSummary('u1'), await getLocalSummary('u2')]).toMatchObject([
    [{ sumCount: 1 }],
    [{ sumCount: 1 }],
  ])
  expect(waiting()).toEqual([])
})

it('keeps what the database refuses', async () => {
  cacheRun(run(EARLY))
  const rename = (from: string, to: string) =>
    database.execute('tolvData', { sql: `ALTER TABLE ${from} RENAME TO ${to}` })
  await rename('TRAINLIST', 'AWAY')
  await storeCachedRuns()
  expect(waiting()).toEqual([EARLY])
  await rename('AWAY', 'TRAINLIST')
  await storeCachedRuns()
  expect(await stored()).toEqual([EARLY])
})
