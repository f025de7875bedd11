import { expect, it } from 'vitest'
import { compareDate, datesOn, getNextNumDay, MAX_BATCH_RANGE_DAYS } from './series'

it('finds the dates of a series, the last day too', () => {
  expect(datesOn([1, 0], '2026-12-28', '2027-01-04')).toEqual(['2026-12-28', '2027-01-03', '2027-01-04'])
  expect(datesOn([3], '2026-12-31', '2027-01-05')).toEqual([])
})

it('takes a range of 61 days, and none of 62', () => {
  const limit = getNextNumDay('2026-12-31', MAX_BATCH_RANGE_DAYS)
  expect(limit).toBe('2027-03-02')
  expect([compareDate(limit, '2027-03-02'), compareDate(limit, '2027-03-03')]).toEqual([1, 0])
})
