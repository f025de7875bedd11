import { shallowRef } from 'vue'
import { now } from '@/data/clock'
import { dayAfter, formatDate } from '@/data/dates'
import { selectSummarySince, type SummaryRow } from '@/practice'
import { useAppStore } from '@/store'

/** As many as the longest month has. */
const DAYS = 31

/** The days of late on which the signed-in user practised, the latest first. */
export function useRecent() {
  const days = shallowRef<SummaryRow[]>()

  async function load() {
    const first = dayAfter(formatDate(now()), 1 - DAYS)
    days.value = await selectSummarySince(first, useAppStore().userInfo.objectId)
  }
  return { days, load }
}
