// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import Calendar from './Calendar.vue'
import { weeksOf, type DayParts } from './month'
import { practisedDay, PRACTICE_MONTHS } from './practice'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 4, 7) }))
afterEach(() => void vi.useRealTimers())

describe('the weeks of a month', () => {
  it.each([
    ['fill four rows exactly', 2027, 2, 4, '2027-2-1', '2027-2-28'],
    ['need six rows from a Saturday', 2022, 10, 6, '2022-9-26', '2022-11-6'],
    ['begin in the old year', 2025, 1, 5, '2024-12-30', '2025-2-2'],
    ['know leap years', 2024, 2, 5, '2024-1-29', '2024-3-3'],
  ])('%s', (_case, year, month, rows, first, last) => {
    const weeks = weeksOf({ year, month })
    expect(weeks).toHaveLength(rows)
    expect([weeks[0]![0]!.date, weeks.at(-1)!.at(-1)!.date]).toEqual([first, last])
    expect(new Set(weeks.flat().map(({ date }) => date)).size).toBe(rows * 7)
  })
})

function calendarOf(value?: DayParts) {
  const page = mount(Calendar, { props: { value, monthRange: PRACTICE_MONTHS } })
  const day = (text: string, place = 0) =>
    page.findAll('button.day').filter((cell) => cell.get('.number').text() === text)[place]!
  return { page, day, shown: () => page.get('h2').text() }
}

it('shows this month, with today and what was practised', async () => {
  const { page, day, shown } = calendarOf()
  const summary = { summaryDate: '2024-05-07', sumMinutia: 0, sumStayTime: 0, maxScore: 60 }
  await page.setProps({ tileContent: [practisedDay(summary as Parameters<typeof practisedDay>[0])] })
  expect(shown()).toBe('2024年5月')
  expect(day('7').text()).toBe('70小节0分钟')
  expect(page.findAll('.today').map((number) => number.text())).toEqual(['7'])

  await day('7').trigger('click')
  expect(page.emitted('select')).toEqual([['2024-5-7']])
  await page.get('[aria-label=下个月]').trigger('click')
  expect(page.find('.today').exists()).toBe(false)
})

it('goes on by a grey day as by an arrow, over the turn of the year', async () => {
  const { page, day, shown } = calendarOf([2024, 12, 1])
  await day('1', 1).trigger('click')
  expect(shown()).toBe('2025年1月')
  await page.get('[aria-label=上个月]').trigger('click')
  expect(page.emitted('selectMonth')).toEqual([[{ year: 2025, month: 1 }], [{ year: 2024, month: 12 }]])
  expect(page.emitted('select')).toBeUndefined()
})

it.each<[string, DayParts, refused: string, accepted: string]>([
  ['the first month', [2018, 8, 1], '上个月', '下个月'],
  ['the last month', [2029, 8, 31], '下个月', '上个月'],
  ['a month beyond the last', [2031, 1, 1], '下个月', '上个月'],
])('does not lead out of its range from %s', async (_case, value, refused, accepted) => {
  const { page, shown } = calendarOf(value)
  await page.get(`[aria-label=${refused}]`).trigger('click')
  expect(shown()).toBe(`${value[0]}年${value[1]}月`)
  expect(page.emitted('disableSelectMonth')).toHaveLength(1)
  expect(page.emitted('selectMonth')).toBeUndefined()
  await page.get(`[aria-label=${accepted}]`).trigger('click')
  expect(page.emitted('selectMonth')).toHaveLength(1)
})

it.each([
  [91, '#f16745'],
  [90, '#fed201'],
  [81, '#fed201'],
  [80, '#7bc8a4'],
  [-1, '#7bc8a4'],
])('has a band for a best score of %i', (maxScore, headColor) => {
  const day = practisedDay({ summaryDate: '2024-05-07', maxScore } as Parameters<typeof practisedDay>[0])
  expect(day.content[0]).toMatchObject({ headColor })
})
