import { DAY_POSSIBLE, type SummaryRow } from '@/practice'
import { scoreOutOf } from '@/services/catalogue'

/** The best score of a day, and what stands below it: nothing where there is none. */
export function bestOf({ maxScore, [DAY_POSSIBLE]: possible }: SummaryRow) {
  const value = scoreOutOf(maxScore, possible)
  return { value, label: value === '-' ? '' : '最高分' }
}

/** Minutes of singing, following, practising and being judged. */
export const timesOf = (day: SummaryRow) => [
  day.sumSingTime,
  day.sumFollowTime,
  day.sumPracticeTime,
  day.sumEvaluationTime,
]
