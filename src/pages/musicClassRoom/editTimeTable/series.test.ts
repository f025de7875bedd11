import { expect, it } from 'vitest'
import { compareDate, datesOn, getNextNumDay, MAX_BATCH_RANGE_DAYS } from './series'
import { candidates } from './useArranging'

it('finds the dates of a series, the last day too', () => {
  expect(datesOn([1, 0], '2026-12-28', '2027-01-04')).toEqual(['2026-12-28', '2027-01-03', '2027-01-04'])
  expect(datesOn([3], '2026-12-31', '2027-01-05')).toEqual([])
})

it('takes a range of 61 days, and none of 62', () => {
  const limit = getNextNumDay('2026-12-31', MAX_BATCH_RANGE_DAYS)
  expect(limit).toBe('2027-03-02')
  expect([compareDate(limit, '2027-03-02'), compareDate(limit, '2027-03-03')]).toEqual([1, 0])
})

it('offers the people of the course as the lesson names them, and the lesson’s own when the course has fewer', () => {
  const person = (objectId: string, nickName = objectId) => ({ objectId, nickName, avatarUrl: '' })
  const names = (...lists: Parameters<typeof candidates>) => candidates(...lists).map(({ nickName }) => nickName)
  expect(names([person('b'), person('a')], [person('b', 'B')])).toEqual(['B', 'a'])
  expect(names([person('a')], [person('c'), person('b')])).toEqual(['b', 'c'])
  // has booked without being on the list of the course
  expect(names([person('a'), person('b')], [person('c')])).toEqual(['a', 'b', 'c'])
  expect(names()).toEqual([])
})
