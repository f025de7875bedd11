import type { Num } from '@/data/backend'
import { now } from '@/data/clock'
import { formatDate } from '@/data/dates'
import { executeSql, selectSql } from './database'
import type { DayRun, DayTotal } from './history'
import { insertRow, insertRuns, type PulledRun, type StudentTrainRow } from './rows'
import { OPERATOR_HISTORY } from './schema'
import { BARS, DAY_RUN, DAY_TOTAL, dayOf, minutes, monthOf, signedInId } from './fragments'

const copied = (run: PulledRun) => ({
  ...run,
  musicScoreId: run.id,
  teacherId: signedInId(),
  studentId: run.userId,
  [OPERATOR_HISTORY]: '',
})

/** Keeps a copy of a student's run for the signed-in teacher; rejects when it is held already. */
export const insertNewStudentTrain = (run: PulledRun) => insertRow('STUDENTTRAINLIST', copied(run))

/** The same for many, see `insertRuns`. */
export const insertNewStudentTrains = (runs: PulledRun[]) => insertRuns('STUDENTTRAINLIST', runs.map(copied))

/** `musicScoreId` holds the id of the run. */
export const updateStudentTrain = (
  record: Pick<StudentTrainRow, 'compositeScore' | 'pitchScore' | 'tempoScore' | 'musicScoreId'>,
) =>
  executeSql('UPDATE STUDENTTRAINLIST SET compositeScore = ?, pitchScore = ?, tempoScore = ? WHERE objectId = ?', [
    record.compositeScore,
    record.pitchScore,
    record.tempoScore,
    record.musicScoreId,
  ])

/** When the newest of the teacher's copies of a student's runs was changed: one row, or none. */
export const searchLastTimeStudentTrain = (studentId: string) =>
  selectSql<{ updatedAt: string }>(
    'SELECT updatedAt FROM STUDENTTRAINLIST WHERE studentId = ? AND teacherId = ? ORDER BY updatedAt DESC LIMIT 1',
    [studentId, signedInId()],
  )

/** A student's runs of a day (today), whoever copied them. */
export const searchStudentTrainListOrderByDayMusicScore = (day: string | undefined, studentId: string) =>
  selectSql<DayRun & { operatorHistory: string }>(
    `SELECT musicScoreId, ${OPERATOR_HISTORY} AS operatorHistory, ${DAY_RUN} FROM STUDENTTRAINLIST
     WHERE studentId = ? AND ${dayOf('trainStartDate')} = ? ORDER BY trainStartDate DESC`,
    [studentId, day || formatDate(now())],
  )

const OF_MONTH = `studentId = ? AND teacherId = ? AND ${monthOf('trainStartDate')} = ?`

/** `month` is "2024-05". */
export const searchStudentTrainOrderByDay = (month: string, studentId: string) =>
  selectSql<DayTotal & { musicScoreId: string }>(
    `SELECT musicScoreId, ${DAY_TOTAL} FROM STUDENTTRAINLIST WHERE ${OF_MONTH} GROUP BY date ORDER BY date DESC`,
    [studentId, signedInId(), month],
  )

type PieceOfDay = DayTotal & {
  musicScoreId: string
  stayTimeBySec: Num
  mistakeTempo: number
  mistakePitch: number
  count: number
}

export const searchStudentTrainOrderByDayMusicScore = (month: string, studentId: string) =>
  selectSql<PieceOfDay>(
    `SELECT musicScoreId, ${DAY_TOTAL}, stayTimeBySec, SUM(mistakeTempo) AS mistakeTempo,
       SUM(mistakePitch) AS mistakePitch, COUNT(*) AS count
     FROM STUDENTTRAINLIST WHERE ${OF_MONTH} GROUP BY musicScoreId, date`,
    [studentId, signedInId(), month],
  )

type NewestRun = Pick<
  StudentTrainRow,
  'musicScoreId' | 'trainTimeBySec' | 'mistakePitch' | 'mistakeTempo' | 'compositeScore' | 'studentId'
> & { minutiaCount: number; stayTimeBySec: number; dayDate: string }

/** One run of each day of each student; `stayTimeBySec` holds its minutes. */
export const selectStudentNewTranList = () =>
  selectSql<NewestRun>(
    `SELECT musicScoreId, trainTimeBySec, ${BARS} AS minutiaCount, mistakePitch, mistakeTempo, compositeScore,
       ${minutes('stayTimeBySec')} AS stayTimeBySec, ${dayOf('trainStartDate')} AS dayDate, studentId
     FROM STUDENTTRAINLIST GROUP BY studentId, dayDate ORDER BY studentId, dayDate DESC`,
  )
