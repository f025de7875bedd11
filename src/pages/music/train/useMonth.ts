/*
 * Loads the user's daily summaries for the current month and turns each into the texts and numbers
 * to show.
 */
import { shallowRef } from 'vue'
import { formatDate } from '@/data/dates'
import { matchTrainScore } from '@/services/catalogue'
import { selectSummaryWithMonthUserId, type SummaryRow } from '@/practice'
import { useAppStore } from '@/store'

/**
 * Cuts the date by position: '2024-06-08' gives the day '08' as text and the month 6 as a number.
 */
const dayOf = (summary: SummaryRow) => ({
  date: summary.summaryDate,
  day: summary.summaryDate.slice(8, 10),
  month: Number(summary.summaryDate.slice(5, 7)),
  best: matchTrainScore(summary.maxScore),
  time: `${summary.sumStayTime}m`,
  modeTimes: [summary.sumSingTime, summary.sumFollowTime, summary.sumPracticeTime, summary.sumEvaluationTime],
})
export type PractisedDay = ReturnType<typeof dayOf>

/** The days of this month on which the signed-in user practised, the latest first. */
export function useMonth() {
  // Undefined until the first load has finished, which differs from an empty month.
  const days = shallowRef<PractisedDay[]>()

  async function load() {
    const month = formatDate(new Date()).slice(0, 7)
    days.value = (await selectSummaryWithMonthUserId(month, useAppStore().userInfo.objectId)).map(dayOf)
  }
  return { days, load }
}
