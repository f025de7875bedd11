/*
 * Saves runs with `saveRun` and reads them back through the queries of the practice index, so the
 * SQL itself is put to the test: sums, day limits, level patterns and owners. The queries take the
 * user and the level from `storage` and today from the clock, which is why `beforeEach` sets all
 * three. The exact totals also need tables that hold no runs of another test, and `initDatabase`
 * removes none.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type TrainIndex, type UserInfo } from '@/phone'
import * as practice from '.'
import { saveRun } from './fakeRuns'

const me = { objectId: 'u1', userId: 'u1' } as UserInfo
/**
 * `levelIndex` counts from 0 and the ids from 1, so this position matches ids that begin with
 * "Flute-ZYYYXY-1-".
 */
const level1 = { instrumentName: 'Flute', typeName: 'ZYYYXY', levelIndex: 0 } as TrainIndex
const piece = (level: number, no = 1) => `Flute-ZYYYXY-${level}-${no}`
const ids = async (rows: Promise<{ id: string }[]>) => (await rows).map((row) => row.id)

beforeEach(async () => {
  // Months count from 0: this is 20 May, the day that `saveRun` uses by default.
  vi.useFakeTimers({ now: new Date(2024, 4, 20, 20), toFake: ['Date'] })
  await practice.initDatabase()
  storage.set('TOLV_USER_INFO', me)
  storage.set('trainIndex', level1)
})

it('counts every part minute of a run as one', async () => {
  await saveRun('09:00:00', {
    stayTimeBySec: 30,
    trainTimeBySec: 12.5,
    compositeScore: 55,
    pitchScore: 90,
    mistakePitch: 2,
  })
  await saveRun('10:00:00', {
    stayTimeBySec: 61,
    trainTimeBySec: 40,
    compositeScore: -1,
    pitchScore: 0,
    mistakePitch: 3,
  })
  // 30 s make round(0.5 + 0.49) = 1 minute and 61 s make round(1.02 + 0.49) = 2, together 3; the
  // 91 s added up first would give 2. `possible` belongs to the run that scored 55, not to the one
  // with -1.
  const totals = { stayTime: 3, score: 55, possible: 90, trainTimeBySec: 52.5 }
  expect(await practice.selectWeekTrainList()).toEqual([
    { id: piece(1), minutiacount: 8, mistakeTempo: 0, mistakePitch: 5, count: 2, ...totals },
  ])
  expect(await practice.selectLastdayTrainTotalDate()).toEqual([{ trainStartDate: '2024-05-20 09:00:00', ...totals }])
})

it('counts no bars where nothing was evaluated', async () => {
  await saveRun('09:00:00')
  // Counted like other runs, -1 to -1 would come to -1 + 1 + 1 = 1 bar.
  await saveRun('10:00:00', { minutiaStartIndex: -1, minutiaEndIndex: -1 })
  expect(await practice.selectWeekTrainList()).toMatchObject([{ minutiacount: 4, count: 2 }])
  expect((await practice.selectDayListByDate()).map((run) => run.minutiacount)).toEqual([0, 4])
})

// Six days before 20 May is 14 May, and both limits belong to the week. Each run has a piece of
// its own, so the ids tell which runs were counted.
it('lists today and the six days before', async () => {
  await saveRun('2024-05-13 23:59:59', { id: piece(1, 1) })
  await saveRun('2024-05-14 00:00:00', { id: piece(1, 2) })
  await saveRun('2024-05-20 23:59:59', { id: piece(1, 3) })
  await saveRun('2024-05-21 00:00:00', { id: piece(1, 4) })
  expect(await ids(practice.selectWeekTrainList())).toEqual([piece(1, 2), piece(1, 3)])
})

// Without a type and with index -1 the pattern is "Flute-%-0-%", which fits no piece here. Without
// a position it is "%", which also fits ids of another form.
it.each([
  ['level 1, not level 10', level1, [piece(1)]],
  ['no level', { ...level1, typeName: '', levelIndex: -1 }, []],
  ['nothing', null, [piece(1), piece(10), 'cloud score']],
])('lists the pieces of the chosen position: %s', async (_, chosen, expected) => {
  if (chosen) storage.set('trainIndex', chosen)
  else storage.remove('trainIndex')
  for (const id of [piece(1), piece(10), 'cloud score']) await saveRun('09:00:00', { id })
  await saveRun('09:00:00', { id: piece(1, 2), userId: 'somebody else' })
  expect(await ids(practice.selectWeekTrainList())).toEqual(expected)
  expect(await ids(practice.selectLastdayTrainList())).toEqual(expected)
})

it('knows the last day of practice, also when it had nothing of the chosen level', async () => {
  expect([await practice.selectLastdayTrainList(), await practice.selectLastdayTrainTotalDate()]).toEqual([[], []])
  await saveRun('2024-04-30 18:00:00')
  // The last day is looked up without regard to the level, so it is 2 May, where level 1 has
  // nothing. The sums have no GROUP BY and still give one row.
  await saveRun('2024-05-02 18:00:00', { id: piece(3) })
  expect(await practice.selectLastdayTrainList()).toEqual([])
  expect(await practice.selectLastdayTrainTotalDate()).toEqual([
    { trainStartDate: null, stayTime: null, score: null, possible: null, trainTimeBySec: null },
  ])
})

it("lists a day's runs, the latest first", async () => {
  await saveRun('09:00:00')
  await saveRun('10:00:00', { fieldRsvd2: "Pipers' ?" })
  await saveRun('2024-05-19 10:00:00')
  const today = await practice.selectDayListByDate()
  expect(today.map((run) => run.musicScoreName)).toEqual(["Pipers' ?", '音阶'])
  // `saveRun` sets no `playAudioUrl`, yet it reads as empty text. Exactly 60 s stay one minute:
  // round(1.49) = 1.
  expect(today[0]).toMatchObject({ musicScoreId: piece(1), minutiacount: 4, stayTime: 1, playAudioUrl: '' })
  expect(await practice.selectDayListByDate('2024-05-19')).toHaveLength(1)
})

it('keeps the record of each piece, whoever else plays it on this phone', async () => {
  await practice.insertUserInfo(me)
  // The best score and the newest run are different rows: 130 must come with the 90, while
  // `fieldRsvd3` comes from the run at 10:00.
  await saveRun('09:00:00', { compositeScore: 90, pitchScore: 130, fieldRsvd3: 'first' })
  await saveRun('10:00:00', { compositeScore: 70, pitchScore: 170, fieldRsvd3: 'newest' })
  await saveRun('11:00:00', { compositeScore: 100, userId: 'u2' })
  await saveRun('11:00:00', { id: piece(10) })
  const records = practice.selectAllTrainByCatalogue({ instrument: 'Flute', type: 'ZYYYXY', level: 1 })
  expect(await records).toMatchObject([
    {
      id: piece(1),
      fieldRsvd3: 'newest',
      compositeMaxScore: 90,
      maxPossible: 130,
      stayTime: 2,
      count: 2,
      userId: 'u1',
    },
  ])
  expect(await records).toHaveLength(1)
})
