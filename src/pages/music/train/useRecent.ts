import { shallowRef } from 'vue'
import { bestOf, timesOf } from '@/components/records/day'
import { now } from '@/data/clock'
import { dayAfter, formatDate } from '@/data/dates'
import { selectSummarySince, type SummaryRow } from '@/practice'
import { useAppStore } from '@/store'

const dayOf = (summary: SummaryRow) => ({
  date: summary.summaryDate,
  day: summary.summaryDate.slice(8, 10),
  month: Number(summary.summaryDate.slice(5, 7)),
  best: bestOf(summary),
  time: `${summary.sumStayTime}m`,
  modeTimes: timesOf(summary),
})
export type PractisedDay = ReturnType<typeof dayOf>

/** As many as the longest month has. */
const DAYS = 31

/** The days of late on which the signed-in user practised, the latest first. */
export function useRecent() {
  const days = shallowRef<PractisedDay[]>()

  async function load() {
    const first = dayAfter(formatDate(now()), 1 - DAYS)
    days.value = (await selectSummarySince(first, useAppStore().userInfo.objectId)).map(dayOf)
  }
  return { days, load }
}
