/*
 * Generates practice runs for two students and a summary for each day with uploaded runs. Scores,
 * mistakes, durations and pieces follow from a running number rather than chance, so repeated
 * seeding differs only in its dates. Days are walked from oldest to newest: the runs are stored
 * first, then summed up. The newest run of one student is replaced by a recorded take before it is
 * stored, so its summary agrees with it.
 */
import type { DaySummary, Run } from '../../src/data/backend'
import { catalogues } from '../../src/data/catalogue/pieces'
import type { Store } from '../backend/store'
import { localText } from '../backend/time'
import { rowId } from './ids'
import type { Media } from './media'

/** Days ago, and the number of runs on that day. */
type Day = [ago: number, runs: number]

/** 30 runs on 12 days of the last two months. */
const RAIN = [55, 43, 34, 27, 21, 16, 12, 9, 7, 4, 2, 1].map((ago, i): Day => [ago, 2 + (i % 2)])
/** More than 200 runs over five months, which a phone reads in pages. */
const NORTH = Array.from({ length: 150 }, (_, i): Day => [150 - i, i % 7 === 6 ? 0 : i % 3 ? 2 : 1])

/**
 * Runs are numbered 1 to 30 for the first student and from 1001 for the second, which keeps their
 * ids apart in the shared tables. The double has to come last, since it copies a summary already
 * stored.
 */
export function seedPractice(store: Store, media: Media) {
  practise(store, 'student001', 'Flute-sy-3-', RAIN, 0, (run) => recorded(run, media))
  practise(store, 'student005', 'Clarinet-sy-3-', NORTH, 1000)
  doubleSummary(store, 'student005')
}

/** A second phone once wrote the same day, knowing only one of its runs. */
function doubleSummary(store: Store, userId: string) {
  const [summary] = store.find('SummaryList', { where: { userId }, order: '-summaryDate', limit: 1 })
  // The id and timestamps are taken out so that only real columns are copied; the copy gets an id
  // beyond those that practise hands out.
  const { objectId: _id, createdAt, updatedAt: _updated, ...columns } = summary!
  const given = { objectId: rowId('day', 9999), created: new Date(createdAt) }
  store.create('SummaryList', { ...columns, sumCount: 1 }, given)
}

/** Turns a run into that of the take among the clips, which `tools/makeTake.ts` played. */
function recorded(run: Run, { take }: Media): Run {
  const [audio, frequency, score, eventChain] = [take('mp3'), take('f'), take('r'), take('chain')]
  const netFile = { audio, frequency, score, eventChain }
  // The fixed values override the generated ones, while user, dates and durations stay those of
  // the run.
  return {
    ...run,
    id: 'Flute-sy-3-2-2',
    fieldRsvd2: '练习曲2',
    minutiaEndIndex: 3,
    compositeScore: 150,
    mistakePitch: 1,
    mistakeTempo: 0,
    mistakeDuration: 0,
    playAudioUrl: audio,
    pitchRecordUrl: frequency,
    scoreRecordUrl: score,
    fieldRsvd3: JSON.stringify([{ mode: 'EVALUATION', recordEndTime: run.trainStartDate, netFile }]),
  }
}

/** `finish` has the last word on the newest run. */
function practise(
  store: Store,
  userId: string,
  level: string,
  days: Day[],
  first: number,
  finish = (run: Run): Run => run,
) {
  // "Flute-sy-3-" gives "Flute". The closing dash of the level also keeps out ids that merely
  // start alike, such as "Flute-sy-30".
  const instrument = level.slice(0, level.indexOf('-'))
  const pieces = [...catalogues[instrument]!.pieces.values()].filter(({ id }) => id.startsWith(level))
  let number = first
  for (const [ago, count] of days) {
    const runs: Run[] = []
    for (let i = 0; i < count; i++) {
      number++
      const at = evening(ago, i)
      // Steps of five spread the runs over the pieces: with 12 of them, runs 1, 2 and 3 take
      // indices 5, 10 and 3. A level without pieces throws here.
      const { id, name } = pieces[(number * 5) % pieces.length]!
      // an upload that has failed for good
      const url = first && number % 40 === 0 ? 'Fail' : ''
      const played = { ...newRun(number, at), id, userId, fieldRsvd2: name, playAudioUrl: url }
      // Only the last run of the last day in the list is passed to `finish`, so that day needs at
      // least one run.
      const run = i === count - 1 && ago === days.at(-1)![0] ? finish(played) : played
      store.create('musicTrain', run, { objectId: rowId('run', number), created: at })
      // A failed upload keeps its row but is left out of the day's summary. Only a nonzero `first`
      // allows failures, so the first student has none.
      if (!url) runs.push(run)
    }
    // The last run that was uploaded supplies the day's name and time. A day without any, such as
    // the rest days in NORTH, gets no summary.
    const last = runs.at(-1)
    if (last)
      store.create('SummaryList', summaryOf(runs, last), {
        objectId: rowId('day', number),
        created: new Date(last.trainStartDate),
      })
  }
}

/**
 * Runs of a day are 20 minutes apart, at 19:00:12, 19:20:12 and so on. setDate carries over into
 * earlier months by itself.
 */
function evening(daysAgo: number, run: number): Date {
  const at = new Date()
  at.setDate(at.getDate() - daysAgo)
  at.setHours(19, 20 * run, 12, 0)
  return at
}

/**
 * Run 1 practises for 180 + 37 = 217 seconds, plays for 427 in all and stays for 517; its score is
 * 68 + 7 = 75. The longest possible stay is 719 seconds, so runs 20 minutes apart never overlap.
 */
function newRun(number: number, end: Date): Omit<Run, 'id' | 'userId' | 'fieldRsvd2'> {
  const [sing, follow, practice, evaluation] = [40, 95, 180 + ((number * 37) % 240), 75]
  const played = sing + follow + practice + evaluation
  const time = localText(end)
  return {
    trainStartDate: time,
    startDateTime: localText(new Date(end.getTime() - (played + 90) * 1000)),
    timeStamp: time.slice(11),
    compositeScore: 68 + ((number * 7) % 30),
    pitchScore: 0,
    tempoScore: 0,
    mistakeTempo: number % 4,
    mistakePitch: number % 5,
    mistakeDuration: number % 3,
    minutiaStartIndex: 0,
    minutiaEndIndex: 7,
    trainTimeBySec: played,
    stayTimeBySec: played + 90,
    bmob_phase1Duration: sing,
    bmob_phase2Duration: follow,
    bmob_phase3Duration: practice,
    bmob_phase4Duration: evaluation,
    pitchRecordUrl: '',
    scoreRecordUrl: '',
    playAudioUrl: '',
    fieldRsvd1: '[]',
    fieldRsvd3: '[]',
  }
}

/** As phones compute it: each run's seconds count as minutes begun. */
function summaryOf(runs: Run[], last: Run): DaySummary {
  const sum = (amount: (run: Run) => number) => runs.reduce((total, run) => total + amount(run), 0)
  // Rounds up run by run before adding: 60 seconds count as 1, 61 as 2, and two runs of 40 seconds
  // as 2 together. Zero stays zero.
  const minutes = (column: keyof Run) => sum((run) => Math.round(Number(run[column]) / 60 + 0.49))
  const total = (column: keyof Run) => sum((run) => Number(run[column]))
  // `runs` is never empty here, or the maximum would be -Infinity. Both minutia indices are
  // inclusive, so 0 to 7 counts as 8.
  return {
    userId: last.userId,
    summaryDate: last.trainStartDate.slice(0, 10),
    lastTrainScoreName: last.fieldRsvd2,
    lastTrainUpDateTime: last.trainStartDate,
    querytime: last.trainStartDate,
    maxScore: Math.max(...runs.map(({ compositeScore }) => Number(compositeScore))),
    sumCount: runs.length,
    sumMinutia: sum((run) => Number(run.minutiaEndIndex) + 1 - Number(run.minutiaStartIndex)),
    sumStayTime: minutes('stayTimeBySec'),
    sumTrainTime: minutes('trainTimeBySec'),
    sumSingTime: minutes('bmob_phase1Duration'),
    sumFollowTime: minutes('bmob_phase2Duration'),
    sumPracticeTime: minutes('bmob_phase3Duration'),
    sumEvaluationTime: minutes('bmob_phase4Duration'),
    sumMistakeDuration: total('mistakeDuration'),
    sumMistakePitch: total('mistakePitch'),
    sumMistakeTempo: total('mistakeTempo'),
  }
}
