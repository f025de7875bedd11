import { dayAfter, getNextDay, getWeekDayByDate } from '@/data/dates'

export const MAX_BATCH_RANGE_DAYS = 61
export const MAX_LESSONS_PER_BATCH = 20
/** More than these ask first. */
export const LESSONS_WITHOUT_ASKING = 4

export { dayAfter as getNextNumDay }

/** 0: the end lies after the limit. */
export const compareDate = (limit: string, end: string) => (end > limit ? 0 : 1)

/** Every date from the start to the end, both included. */
export function getAll(start: string, end: string): string[] {
  const dates: string[] = []
  for (let date = start; date <= end; date = getNextDay(date)) dates.push(date)
  return dates
}

/** The dates of a range that fall on one of the weekdays; 0 is Sunday. */
export const datesOn = (weekDays: number[], start: string, end: string) =>
  getAll(start, end).filter((date) => weekDays.includes(getWeekDayByDate(date)))
