import { computed, shallowRef } from 'vue'
import { useArrivals } from '@/components/records/useArrivals'
import { formatNumber } from '@/data/dates'
import { selectSummaryWithMonthUserId, type SummaryRow } from '@/practice'
import type { DayParts, Month } from './month'

export interface PracticeMark {
  minutia: string
  timeLong: string
  headColor: string
  bgColor: string
}
export interface PractisedDay {
  dateNotZero: string
  /** The first one is shown. */
  content: PracticeMark[]
}

/** The months that a practice calendar leads to. */
export const PRACTICE_MONTHS: { begin: DayParts; end: DayParts } = { begin: [2018, 8, 27], end: [2029, 8, 27] }

/** The better the day's best score, the warmer. */
function warmth(best: number) {
  if (best > 90) return { headColor: '#f16745', bgColor: '#fef7f6' }
  if (best > 80) return { headColor: '#fed201', bgColor: '#fffdf2' }
  return { headColor: '#7bc8a4', bgColor: '#f8fcfa' }
}

export const practisedDay = (day: SummaryRow): PractisedDay => ({
  dateNotZero: day.summaryDate.split('-').map(Number).join('-'),
  content: [
    {
      // of fellow pupils only the time is known
      minutia: day.sumMinutia === '' ? '' : `${day.sumMinutia}小节`,
      timeLong: `${day.sumStayTime}分钟`,
      ...warmth(Number(day.maxScore)),
    },
  ],
})

/** The days of one month on which a user practised, as summaries and for the calendar, as far as they have arrived. */
export function usePractisedDays(userId: () => string) {
  const days = shallowRef<SummaryRow[]>([])
  let wanted = ''
  const arriving = useArrivals(read)

  async function load({ year, month }: Month) {
    const text = `${year}-${formatNumber(month)}`
    // else they would stand on the grey days of the next month until its own are there
    if (text !== wanted) days.value = []
    wanted = text
    await read()
  }
  async function read() {
    const text = wanted
    const found = await selectSummaryWithMonthUserId(text, userId())
    if (text === wanted) days.value = found
  }
  return { days, tileContent: computed(() => days.value.map(practisedDay)), load, arriving }
}
