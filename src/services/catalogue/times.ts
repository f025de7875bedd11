import { formatDate } from '@/data/dates'
import { DAY } from '@/data/durations'

/** The day that many days from now. */
export const getDay = (offset = 0) => formatDate(new Date(Date.now() + offset * DAY))

type Seconds = number | string | null | undefined

/** Whole minutes, a started one counts. */
export const matchTrainTimeByMin = (seconds?: Seconds) => Math.ceil(Number(seconds || 0) / 60)

/** A count and what follows it in smaller type: 5400 seconds are 1 and "h30m". */
export function matchTrainTime(seconds?: Seconds): [count: number, unit: string] {
  const minutes = matchTrainTimeByMin(seconds)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  const months = Math.floor(days / 30)
  const parts = [
    [Math.floor(months / 12), 'Y'],
    [months % 12, 'M'],
    [days % 30, 'D'],
    [hours % 24, 'h'],
    [minutes % 60, 'm'],
  ] as const
  const first = parts.findIndex(([count]) => count > 0)
  if (first < 0) return [0, '']
  const [count, unit] = parts[first]!
  const next = parts[first + 1]
  return [count, next?.[0] ? unit + next.join('') : unit]
}

/** "-" before there is a score; nobody gets less than 10. */
export function matchTrainScore<S extends number | string>(score?: S | null) {
  if (Number(score ?? 0) === -1) return '-'
  return Number(score) >= 10 ? score! : 10
}

/** With what was possible, like "60/90"; older runs don't tell that. */
export function scoreOutOf(score?: number | string | null, possible?: number | string | null) {
  const shown = matchTrainScore(score)
  return shown === '-' || !Number(possible) ? shown : `${shown}/${possible}`
}

const PHASES = ['phase1Duration', 'phase2Duration', 'phase3Duration', 'phase4Duration'] as const
type TimedRun = { [C in (typeof PHASES)[number] | 'trainTimeBySec' | 'stayTimeBySec']?: Seconds }

/** Spreads the time on the score page beyond the playing over the ways to practise, by their share of the playing. */
export function manageTrainRecordItem(run?: TimedRun | null) {
  const played = Number(run?.trainTimeBySec || 0)
  const surplus = Number(run?.stayTimeBySec || 0) - played
  if (!run || !played || surplus <= 0) return
  for (const phase of PHASES) {
    const seconds = Number(run[phase] || 0)
    run[phase] = Number((seconds + (seconds / played) * surplus).toFixed(2))
  }
}
