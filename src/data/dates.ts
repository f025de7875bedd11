import { now } from './clock'
import { DAY } from './durations'

/** Dates as the backend and the phone's database write them: local time, "YYYY-MM-DD HH:MM:SS". */

export const WEEK_DAY = ['日', '一', '二', '三', '四', '五', '六']

/** At least two digits. */
export const formatNumber = (value: number | string) => String(value).padStart(2, '0')

export const formatDate = (date: Date, separator = '-') =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(formatNumber).join(separator)

export const formatTime = (date: Date) =>
  [date.getHours(), date.getMinutes(), date.getSeconds()].map(formatNumber).join(':')

export const formatDateTime = (date: Date) => `${formatDate(date)} ${formatTime(date)}`

/** Now: kind 1 the day, kind 2 day and time. */
export function getCurrentDate(kind: number) {
  if (kind === 1) return formatDate(new Date())
  return kind === 2 ? formatDateTime(new Date()) : ''
}

/** The moment that a text names; a lone day stands for its midnight. */
// slashes: Safari reads no time behind dashes, and a lone day with dashes would be one of UTC
export const toDate = (text: string) => new Date(text.replaceAll('-', '/'))
/** Midnight of the day a text begins with. */
export const midnight = (text: string) => toDate(text.split(/[ T]/)[0]!)

/** The day that many days later; before it with a minus. */
export function dayAfter(day: string, days: number) {
  const date = midnight(day)
  date.setDate(date.getDate() + days)
  return formatDate(date)
}
export const getNextDay = (day: string) => dayAfter(day, 1)
export const getLastDay = (day: string) => dayAfter(day, -1)

/** 0 is Sunday. */
export const getWeekDayByDate = (day: string) => midnight(day).getDay()
export const getWeekStr = (text: string) => `周${WEEK_DAY[getWeekDayByDate(text)] ?? '日'}`

/** "05-04 周一", as lists of lessons show a day. */
export const shortDay = (day: string) => `${day.slice(5, 10)} ${getWeekStr(day)}`

/** `month` from 1. */
export const getDaysByMonth = (year: number, month: number) => new Date(year, month, 0).getDate()

/** Today and the day that many days before it. */
export function getTime(days: number) {
  const startTime = formatDate(now())
  return { startTime, endTime: dayAfter(startTime, -days) }
}

/** Days from one day to another; `false` when they are in the wrong order or one is no day. */
export function getDateRange(start: string, end: string) {
  const [from, to] = [start, end].map((day) => {
    const [year, month, date, ...more] = day.split('-').map(Number)
    return more.length ? NaN : Date.UTC(year!, month! - 1, date)
  }) as [number, number]
  return start > end || Number.isNaN(from + to) ? false : (to - from) / DAY
}

export function getDateTimeByDeltaSecond(dateTime: string, seconds = 0) {
  const date = toDate(dateTime)
  date.setSeconds(date.getSeconds() + seconds)
  return formatDateTime(date)
}

/** "00:04:10" is shown as "04:10". */
export const formateDuration = (text: string) => (text.length === 8 && text.startsWith('00:') ? text.slice(3) : text)

/** How long a voice clip is: 65 seconds are 1′5″. */
export function clipLength(seconds = 0) {
  const minutes = Math.floor(seconds / 60)
  return `${minutes ? `${minutes}′` : ''}${Math.floor(seconds % 60)}″`
}

/** The hour of "08:30" as a number, or the time text of an hour. */
export function getHour(value: string): number
export function getHour(value: number, asText: true): string
export function getHour(value: string | number, asText = false) {
  return asText ? `${formatNumber(value)}:00` : Number(String(value).slice(0, 2))
}
