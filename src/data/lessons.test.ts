import { expect, it, vi } from 'vitest'
import { currentTime, zoneNote } from './clock'
import {
  beginOf,
  endTime,
  isFull,
  isMany,
  isOver,
  lessonEnd,
  lessonStart,
  overlap,
  restOf,
  slotsOf,
  wasMissed,
  weekOf,
} from './lessons'
import { packagesOf, priceOf } from './lessonPackages'

it('knows weeks from Monday to Sunday, over months and years', () => {
  expect(weekOf('2027-01-03')).toEqual(weekOf('2026-12-28'))
  expect([weekOf('2027-01-03', 'next')[0], weekOf('2027-01-03', 'prev')[6]]).toEqual(['2027-01-04', '2026-12-27'])
})

it('opens the slots of a template on the days of a week, wherever the entry stands', () => {
  const slot = { lessonStartTime: '09:00', volume: 1 }
  const days = [7, 1].map((weekDay) => ({ weekDay, list: [slot] }))
  expect(slotsOf(days, weekOf('2027-01-01')).map(({ lessonDate }) => lessonDate)).toEqual(['2027-01-03', '2026-12-28'])
})

it('ends a lesson that begins shortly before midnight on the next day', () => {
  const end = lessonEnd({ lessonDate: '2026-12-31', lessonStartTime: '23:50', length: 30 })
  expect([end.getFullYear(), end.getHours(), end.getMinutes()]).toEqual([2027, 0, 20])
  expect(endTime('23:45', 30)).toBe('00:15')
})

it.each([
  ['was held', '2020-01-06', ['pupil'], true],
  ['still runs', '2099-01-05', ['pupil'], false],
  // the pupil was ill: it is put off afterwards
  ['nobody has had', '2020-01-06', [], false],
])('whether a lesson that %s is closed to changes', (_which, lessonDate, taughtIdList, over) => {
  expect(isOver({ lessonDate, lessonStartTime: '16:00', length: 30, taughtIdList })).toBe(over)
})

it.each([
  ['2027-01-03', { day: '01-03', time: '周日 16:00' }],
  ['2026-12-31', { day: '2026-12-31', time: '周四 16:00' }],
])('a card says when the lesson of %s was to begin, and the year where it was another one', (lessonDate, shown) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-03T20:00+08:00') })
  // its teacher came early
  const record = { createdAt: `${lessonDate} 15:56:00`, lesson: { lessonDate, lessonStartTime: '16:00' } }
  expect(beginOf(record)).toEqual(shown)
  vi.useRealTimers()
})

it.each([
  ['nobody has met in', false, '2020-01-06', true],
  ['still runs', false, '2099-01-05', false],
  ['was held', true, '2020-01-06', false],
  ['older records tell of', undefined, '2020-01-06', false],
])('whether a lesson that %s was missed', (_which, isTaught, lessonDate, missed) => {
  expect(wasMissed({ isTaught, lesson: { lessonDate, lessonStartTime: '16:00', length: 30 } })).toBe(missed)
})

it.each(['Asia/Bangkok', 'Asia/Tokyo', 'UTC', 'America/Los_Angeles'])(
  'keeps lessons, today and the week on a Sunday evening, with the phone in %s',
  (zone) => {
    vi.stubEnv('TZ', zone)
    const start = new Date('2027-01-03T23:30+08:00')
    vi.useFakeTimers({ toFake: ['Date'], now: start })
    expect(lessonStart({ lessonDate: '2027-01-03', lessonStartTime: '23:30' })).toEqual(start)
    expect([currentTime(), restOf(weekOf('2027-01-03'))]).toEqual([
      '2027-01-03 23:30:00',
      { start: '2027-01-03', end: '2027-01-03' },
    ])
    vi.useRealTimers()
    vi.unstubAllEnvs()
  },
)

it.each([
  ['Asia/Bangkok', '（北京时间）'],
  ['America/New_York', '（北京时间）'],
  ['Asia/Singapore', ''],
  ['Asia/Shanghai', ''],
])('a lesson’s time on a phone in %s has the note "%s"', (zone, note) => {
  vi.stubEnv('TZ', zone)
  expect(zoneNote()).toBe(note)
  vi.unstubAllEnvs()
})

it.each([
  ['09:30', 30, false],
  ['09:31', 30, true],
  ['09:00', 60, false],
  ['09:15', 60, true],
  ['10:15', 30, true],
  ['10:59', 30, true],
  ['11:00', 30, false],
])('%s, %i minutes long, overlaps a lesson from 10:00 to 11:00: %s', (lessonStartTime, length, expected) => {
  const lessonDate = '2027-01-01'
  const other = { lessonDate, lessonStartTime: '10:00', length: 60 }
  expect(overlap({ lessonDate, lessonStartTime, length }, other)).toBe(expected)
})

it.each([
  ['2026-12-30T12:00', '2026-12-30'],
  ['2026-12-26T12:00', '2026-12-28'],
  ['2027-01-05T12:00', '2027-01-05'],
])('on %s what is left of the last week of 2026 begins with %s', (now, start) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
  expect(restOf(weekOf('2026-12-31'))).toEqual({ start, end: '2027-01-03' })
  vi.useRealTimers()
})

it.each([
  ['the list is ahead of the count', { memberCount: 0, studentIdList: ['a'], volume: 1 }, true],
  ['the whole course comes', { memberCount: 0, studentIdList: [], volume: 5, allStuInCourse: true }, true],
  ['a place is left', { memberCount: 1, studentIdList: ['a'], volume: 2 }, false],
])('full when %s: %s', (_why, lesson, expected) => {
  expect(isFull(lesson)).toBe(expected)
})

it('holds ensembles in the teacher’s room, also with one student', () => {
  expect(isMany({ course: { type: 'multi' }, studentIdList: ['a'] })).toBe(true)
  expect(isMany({ studentIdList: ['a'] })).toBe(false)
})

it.each([
  [{ coursePrice: '80' }, [80, 698, 1328, 2528]],
  [{ coursePrice: '95' }, [95, 827, 1577, 2997]],
  [{ coursePrice: 115 }, [115, 998, 1908, 3648]],
  [{ coursePrice: '130' }, [1300, 2500, 4600]],
  [{ coursePrice: '155' }, [155, 1357, 2577, 4937]],
  [{ coursePrice: '220' }, [220, 998, 1598, 2398]],
  [{ coursePrice: '100' }, [100, 870, 1662, 3166]],
  [
    {
      coursePrice: '95',
      customPrice: [
        { price: 1000, count: 3 },
        { price: 3000, count: 10 },
      ],
    },
    [1000, 3000],
  ],
])('sells the lessons of %j for %j', (course, prices) => {
  expect(packagesOf(course).map(priceOf)).toEqual(prices)
})

it('rounds the cost of one lesson up, never past the next place', () => {
  expect(packagesOf({ coursePrice: '', customPrice: [{ price: 1000, count: 3 }] })[0]!.unitCost).toBe(333.3334)
  expect(packagesOf({ coursePrice: '', customPrice: [{ price: 69, count: 100 }] })[0]!.unitCost).toBe(0.69)
})
