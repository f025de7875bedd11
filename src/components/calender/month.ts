import { getDaysByMonth } from '@/data/dates'

export interface Month {
  year: number
  /** From 1. */
  month: number
}

/** The month counts from 1. */
export type DayParts = [year: number, month: number, day: number]

export interface Day {
  /** Without leading zeros, as the practised days name it. */
  date: string
  day: number
  /** -1 and 1: a day of the month before or after, which fills a week. */
  monthOffset: -1 | 0 | 1
}

export const monthOf = (date: Date): Month => ({ year: date.getFullYear(), month: date.getMonth() + 1 })
export const keyOf = (date: Date) => [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')

export function monthBeside({ year, month }: Month, by: -1 | 1): Month {
  return monthOf(new Date(year, month - 1 + by))
}

/** The weeks that touch a month, Monday first. */
export function weeksOf({ year, month }: Month): Day[][] {
  const before = (new Date(year, month - 1).getDay() + 6) % 7
  const last = before + getDaysByMonth(year, month)

  const dayAt = (place: number): Day => {
    const date = new Date(year, month - 1, place - before + 1)
    return {
      date: keyOf(date),
      day: date.getDate(),
      monthOffset: place < before ? -1 : place < last ? 0 : 1,
    }
  }
  return Array.from({ length: Math.ceil(last / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, weekDay) => dayAt(week * 7 + weekDay)),
  )
}
