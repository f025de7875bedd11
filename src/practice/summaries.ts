import { now } from '@/data/clock'
import { formatDate } from '@/data/dates'
import { executeAll, executeSql, selectSql } from './database'
import { insertion, type DayTotals, type SummaryRow } from './rows'
import type { Range } from './runs'
import { DAY_POSSIBLE, POSSIBLE_SCORE, SCORE_NAME } from './schema'
import { BARS, dayOf, minutes, monthOf } from './fragments'

export type ComputedSummary = DayTotals & { lastTrainStartDate: string }

/** Two runs saved in the last second of a day's practice give two rows, which differ in the score's name alone. */
const compute = (userId: string, day?: string) =>
  selectSql<ComputedSummary>(
    `SELECT run.${SCORE_NAME} AS lastTrainScoreName, run.userId, best.${DAY_POSSIBLE}, day.* FROM (
       SELECT MAX(compositeScore) AS maxScore, ${dayOf('trainStartDate')} AS summaryDate,
         SUM(${BARS}) AS sumMinutia,
         SUM(${minutes('stayTimeBySec')}) AS sumStayTime, SUM(${minutes('trainTimeBySec')}) AS sumTrainTime,
         COUNT(*) AS sumCount,
         SUM(${minutes('phase1Duration')}) AS sumSingTime, SUM(${minutes('phase2Duration')}) AS sumFollowTime,
         SUM(${minutes('phase3Duration')}) AS sumPracticeTime, SUM(${minutes('phase4Duration')}) AS sumEvaluationTime,
         SUM(mistakeDuration) AS sumMistakeDuration, SUM(mistakePitch) AS sumMistakePitch,
         SUM(mistakeTempo) AS sumMistakeTempo,
         MAX(updatedAt) AS lastTrainUpDateTime, MAX(trainStartDate) AS lastTrainStartDate
       FROM TRAINLIST WHERE userId = ? ${day ? `AND ${dayOf('trainStartDate')} = ?` : ''} GROUP BY summaryDate
     ) day JOIN TRAINLIST run ON run.trainStartDate = day.lastTrainStartDate AND run.userId = ?
     JOIN (
       -- what stands beside one maximum is of its row
       SELECT MAX(compositeScore), CAST(${POSSIBLE_SCORE} AS TEXT) AS ${DAY_POSSIBLE}, ${dayOf('trainStartDate')} AS date
       FROM TRAINLIST WHERE userId = ? GROUP BY date
     ) best ON best.date = day.summaryDate`,
    [userId, ...(day ? [day] : []), userId, userId],
  )

/** The summary of a day (today) as the user's runs give it; none without a run. */
export const CreateSummaryToday = (userId: string, day = formatDate(now())) => compute(userId, day)

/** The same for every day on which the user practised. */
export const CreateSummary = (userId: string) => compute(userId)

export const selectSummaryWithDayAndUserId = (day: string, userId: string) =>
  selectSql<SummaryRow>('SELECT * FROM SUMMARYLIST WHERE summaryDate = ? AND userId = ?', [day, userId])

export const getLocalSummaryToday = (userId: string) => selectSummaryWithDayAndUserId(formatDate(now()), userId)

export const getLocalSummary = (userId: string) =>
  selectSql<SummaryRow>('SELECT * FROM SUMMARYLIST WHERE userId = ?', [userId])

export const selectSummaryWithUserId = (userId: string) =>
  selectSql<SummaryRow>('SELECT * FROM SUMMARYLIST WHERE userId = ? ORDER BY summaryDate DESC', [userId])

/** From a day on. */
export const selectSummarySince = (day: string, userId: string) =>
  selectSql<SummaryRow>('SELECT * FROM SUMMARYLIST WHERE summaryDate >= ? AND userId = ? ORDER BY summaryDate DESC', [
    day,
    userId,
  ])

/** `month` is "2024-05". */
export const selectSummaryWithMonthUserId = (month: string, userId: string) =>
  selectSql<SummaryRow>(
    `SELECT * FROM SUMMARYLIST WHERE ${monthOf('summaryDate')} = ? AND userId = ? ORDER BY summaryDate DESC`,
    [month, userId],
  )

export const selectNotUploadSummary = (userId: string) =>
  selectSql<SummaryRow>(
    "SELECT * FROM SUMMARYLIST WHERE userId = ? AND objectId LIKE 'local%' ORDER BY lastTrainUpDateTime DESC",
    [userId],
  )

/** First and last change among the summaries that the server knows; see `getTrainRangeByUserId`. */
export async function getSummaryRangeByUserId(userId: string): Promise<Range> {
  const [range] = await selectSql<Range>(
    "SELECT MAX(updatedAt) AS max, MIN(updatedAt) AS min FROM SUMMARYLIST WHERE userId = ? AND updatedAt <> ''",
    [userId],
  )
  return range ?? { max: '', min: '' }
}

type Summary = DayTotals & Partial<Pick<SummaryRow, 'objectId' | 'updatedAt'>>

/** A summary that was computed here is to be uploaded, whatever the server knew of the day. */
const marked = (summary: Summary, isFromServer: boolean): Summary =>
  isFromServer ? summary : { ...summary, objectId: `local${summary.userId}${summary.summaryDate}`, updatedAt: '' }

const CHANGING = [
  'objectId',
  'lastTrainScoreName',
  'maxScore',
  DAY_POSSIBLE,
  'sumMinutia',
  'sumStayTime',
  'sumTrainTime',
  'sumCount',
  'sumMistakeDuration',
  'sumMistakePitch',
  'sumMistakeTempo',
  'lastTrainUpDateTime',
  'updatedAt',
  'sumSingTime',
  'sumFollowTime',
  'sumPracticeTime',
  'sumEvaluationTime',
] as const

const adding = (row: Summary) => [
  insertion('SUMMARYLIST', row),
  {
    // gives a second row of the day the key of the first, which fails and takes the insertion back
    sql: 'UPDATE SUMMARYLIST SET objectId = ? WHERE summaryDate = ? AND userId = ?',
    values: [row.objectId, row.summaryDate, row.userId],
  },
]
const changing = (row: Summary) => ({
  sql: `UPDATE SUMMARYLIST SET ${CHANGING.map((column) => `${column} = ?`).join(', ')}
     WHERE summaryDate = ? AND userId = ?`,
  values: [...CHANGING.map((column) => row[column]), row.summaryDate, row.userId],
})

/** Rejects when the day has a summary already, under this id or another. */
export const insertaSummaryBySummary = (summary: Summary, isFromServer = false) =>
  executeAll(adding(marked(summary, isFromServer)))

/** Overwrites the summary of the same day and user. */
export const updateSummaryBySummary = (summary: Summary, isFromServer = false) =>
  executeAll([changing(marked(summary, isFromServer))])

/** Summaries from the server, those of new days and those of known ones, in one go: all of them, or none. */
export const storeServerSummaries = (added: Summary[], changed: Summary[]) =>
  executeAll([...added.flatMap(adding), ...changed.map(changing)])

/** Marks a summary as sent, unless a run has changed it meanwhile. */
export const updateSummaryAfterUpload = (
  uploaded: Pick<SummaryRow, 'objectId' | 'updatedAt' | 'lastTrainUpDateTime'>,
  localId: string,
) =>
  executeSql('UPDATE SUMMARYLIST SET objectId = ?, updatedAt = ? WHERE objectId = ? AND lastTrainUpDateTime = ?', [
    uploaded.objectId,
    uploaded.updatedAt,
    localId,
    uploaded.lastTrainUpDateTime,
  ])

/**
 * A new run needn't be the latest change: the server's clock dates those that were sent, and may be ahead. Fewer runs are no
 * news: those of other phones may not be here yet, and the oldest leave this one.
 */
function hasChanged(stored: SummaryRow, { lastTrainUpDateTime, sumCount }: ComputedSummary) {
  const more = Number(sumCount) - Number(stored.sumCount)
  return more > 0 || (!more && stored.lastTrainUpDateTime !== lastTrainUpDateTime)
}

/** Brings the summary of a day (today) in step with the runs of that day. */
export async function syncCreateSummaryToday(userId: string, day?: string) {
  const [summary] = await CreateSummaryToday(userId, day)
  if (!summary) return
  const [stored] = await selectSummaryWithDayAndUserId(summary.summaryDate, userId)
  if (!stored) await insertaSummaryBySummary(summary)
  else if (hasChanged(stored, summary)) await updateSummaryBySummary(summary)
}
