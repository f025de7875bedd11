import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { lastWeek } from './people'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 2, 1, 0, 5) }))
afterEach(() => void vi.useRealTimers())

it.each([
  ['today and three days ago, over the end of February', ['2024-03-01', '2024-02-27'], '1001000'],
  ['six days ago, and a week ago', ['2024-02-24', '2024-02-23'], '0000001'],
  ['never', [], '0000000'],
])('lights the days with practice: %s', (_, days, dots) => {
  const lit = lastWeek(days.map((summaryDate) => ({ summaryDate })))
  expect(lit.map(Number).join('')).toBe(dots)
})
