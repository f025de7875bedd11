import type { Num } from '@/data/backend'
import { now } from '@/data/clock'
import { formatDate, getTime } from '@/data/dates'
import { selectSql } from './database'
import type { TrainRow } from './rows'
import { POSSIBLE_SCORE } from './schema'
import { runOwnerId } from './specialInfo'
import { BARS, chosenLevel, DAY_RUN, DAY_TOTAL, dayOf, levelPattern, minutes, monthOf, signedInId } from './fragments'

type Shown = Omit<
  TrainRow,
  | 'id'
  | 'userId'
  | 'minutiaStartIndex'
  | 'minutiaEndIndex'
  | 'stayTimeBySec'
  | `phase${number}Duration`
  | `fieldRsvd${number}`
> &
  Pick<TrainRow, 'phase1Duration' | 'phase2Duration' | 'phase3Duration' | 'phase4Duration'>
/** A run as a day's list shows it: with its bars and minutes counted. */
export type DayRun = Shown & {
  musicScoreId: string
  musicScoreName: string
  minutiacount: number
  stayTime: number
  /** For `takesOf`. */
  recordHistory: string
}

/** The signed-in user's runs of a day (today), the latest first. */
export const selectDayListByDate = (day?: string) =>
  selectSql<DayRun & { userId: string }>(
    `SELECT id AS musicScoreId, userId, ${DAY_RUN} FROM TRAINLIST
     WHERE userId = ? AND ${dayOf('trainStartDate')} = ? ORDER BY trainStartDate DESC`,
    [signedInId(), day || formatDate(now())],
  )

export interface DayTotal {
  date: string
  stayTime: number
  minutiacount: number
  score: Num
  trainTimeBySec: number
}

/** `month` is "2024-05". */
export const selectTrainGroupByDay = (month: string) =>
  selectSql<DayTotal & { id: string }>(
    `SELECT id, ${DAY_TOTAL} FROM TRAINLIST
     WHERE userId = ? AND id LIKE ? AND ${monthOf('trainStartDate')} = ? GROUP BY date ORDER BY date DESC`,
    [signedInId(), chosenLevel(), month],
  )

export type PieceRecord = TrainRow & {
  newestTrainDt: string
  compositeMaxScore: Num
  /** What was possible where that was scored; 0 when nobody knows. */
  maxPossible: Num
  stayTime: number
  count: number
}

/** The user's newest run of each piece of a level, with the best score, the minutes and the number of all of them. */
export async function selectAllTrainByCatalogue(level: { instrument: string; type: string; level: number | string }) {
  const userId = await runOwnerId()
  return selectSql<PieceRecord>(
    `SELECT run.*, piece.*, (
       SELECT ${POSSIBLE_SCORE} FROM TRAINLIST best
       WHERE best.userId = run.userId AND best.id = run.id ORDER BY compositeScore DESC LIMIT 1
     ) AS maxPossible FROM TRAINLIST run JOIN (
       SELECT MAX(trainStartDate) AS newestTrainDt, MAX(compositeScore) AS compositeMaxScore,
         SUM(${minutes('stayTimeBySec')}) AS stayTime, COUNT(*) AS count, id
       FROM TRAINLIST WHERE userId = ? AND id LIKE ? GROUP BY id
     ) piece ON run.id = piece.id AND run.trainStartDate = piece.newestTrainDt
     WHERE run.userId = ? GROUP BY run.id`,
    [userId, levelPattern(level.instrument, level.type, level.level), userId],
  )
}

export interface PieceTotal {
  id: string
  minutiacount: number
  stayTime: number
  mistakeTempo: number
  mistakePitch: number
  score: Num
  /** With the score; 0 when nobody knows. */
  possible: Num
  trainTimeBySec: number
  count: number
}

/** The other columns of a group come from the row with its one maximum. */
const BEST = `MAX(compositeScore) AS score, ${POSSIBLE_SCORE} AS possible`

const selectPieces = (from: string, to: string) =>
  selectSql<PieceTotal>(
    `SELECT id, SUM(${BARS}) AS minutiacount, SUM(${minutes('stayTimeBySec')}) AS stayTime,
       SUM(mistakeTempo) AS mistakeTempo, SUM(mistakePitch) AS mistakePitch, ${BEST},
       SUM(trainTimeBySec) AS trainTimeBySec, COUNT(*) AS count
     FROM TRAINLIST WHERE userId = ? AND id LIKE ? AND trainStartDate BETWEEN ? AND ? GROUP BY id`,
    [signedInId(), chosenLevel(), from, to],
  )

/** The pieces of the chosen level that the signed-in user played today or in the six days before. */
export function selectWeekTrainList() {
  const { startTime: today, endTime: first } = getTime(6)
  return selectPieces(`${first} 00:00:00`, `${today} 23:59:59`)
}

/** The day on which the signed-in user last practised anything, from its first to its last second. */
async function lastDay(): Promise<[string, string] | undefined> {
  const [last] = await selectSql<{ DATE: string | null }>(
    'SELECT MAX(trainStartDate) AS DATE FROM TRAINLIST WHERE userId = ?',
    [signedInId()],
  )
  const day = last?.DATE?.slice(0, 10)
  return day ? [`${day} 00:00:00`, `${day} 23:59:59`] : undefined
}

export async function selectLastdayTrainList() {
  const day = await lastDay()
  return day ? selectPieces(...day) : []
}

export interface LastDayTotal {
  trainTimeBySec: number | null
  trainStartDate: string | null
  stayTime: number | null
  score: Num | null
  possible: Num | null
}

/** One row, of `null`s when the day had no run of the chosen level; none when there is no day. */
export async function selectLastdayTrainTotalDate() {
  const day = await lastDay()
  if (!day) return []
  return selectSql<LastDayTotal>(
    `SELECT SUM(trainTimeBySec) AS trainTimeBySec, trainStartDate, SUM(${minutes('stayTimeBySec')}) AS stayTime,
       ${BEST}
     FROM TRAINLIST WHERE userId = ? AND id LIKE ? AND trainStartDate BETWEEN ? AND ?`,
    [signedInId(), chosenLevel(), ...day],
  )
}
