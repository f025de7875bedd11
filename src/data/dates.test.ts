import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as dates from './dates'

const march5 = new Date(2021, 2, 5, 9, 5, 7)

it('writes days and times with two digits each', () => {
  expect(dates.formatDate(march5)).toBe('2021-03-05')
  expect(dates.formatDate(march5, '.')).toBe('2021.03.05')
  expect(dates.formatDateTime(march5)).toBe('2021-03-05 09:05:07')
})

it.each([
  ['2020-02-28', '2020-02-29'],
  ['2021-12-31', '2022-01-01'],
  ['2021-02-28', '2021-03-01'],
])('%s is followed by %s', (day, next) => {
  expect(dates.getNextDay(day)).toBe(next)
  expect(dates.getLastDay(next)).toBe(day)
})

it('knows the weekday of a day, with or without a time behind it', () => {
  expect(dates.getWeekDayByDate('2021-03-07')).toBe(0)
  expect(dates.getWeekStr('2021-03-07')).toBe('周日')
  expect(dates.getWeekStr('2021-03-08 23:30:00')).toBe('周一')
  expect(dates.getWeekStr('soon')).toBe('周日')
})

it.each([
  [2000, 2, 29],
  [1900, 2, 28],
  [2024, 2, 29],
  [2021, 4, 30],
  [2021, 12, 31],
])('month %s-%s has %s days', (year, month, days) => expect(dates.getDaysByMonth(year, month)).toBe(days))

it.each([
  ['2021-03-05 23:59:30', 45, '2021-03-06 00:00:15'],
  ['2021-03-01 00:00:10', -20, '2021-02-28 23:59:50'],
  ['2021-03-01 12:00:00', 90_000, '2021-03-02 13:00:00'],
])('%s and %s seconds is %s', (from, seconds, to) => expect(dates.getDateTimeByDeltaSecond(from, seconds)).toBe(to))

it.each([
  ['2020-12-31', '2021-01-01', 1],
  ['2020-01-01', '2021-01-01', 366],
  ['2021-01-02', '2021-01-02', 0],
  ['2021-01-02', '2021-01-01', false],
  ['2021-01', '2021-02-01', false],
  ['2021-01-01', 'later', false],
])('from %s to %s: %s', (start, end, days) => expect(dates.getDateRange(start, end)).toBe(days))

it('shortens and reads times', () => {
  expect(['00:04:10', '01:04:10', '04:10'].map(dates.formateDuration)).toEqual(['04:10', '01:04:10', '04:10'])
  expect([0, 12.9, 65, 120].map(dates.clipLength)).toEqual(['0″', '12″', '1′5″', '2′0″'])
  expect([dates.getHour('08:30'), dates.getHour(8, true)]).toEqual([8, '08:00'])
})

beforeEach(() => vi.useFakeTimers({ now: march5 }))
afterEach(() => vi.useRealTimers())

it('knows today', () => {
  expect([1, 2, 3].map(dates.getCurrentDate)).toEqual(['2021-03-05', '2021-03-05 09:05:07', ''])
  expect(dates.getTime(5)).toEqual({ startTime: '2021-03-05', endTime: '2021-02-28' })
})
