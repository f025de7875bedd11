import { expect, it } from 'vitest'
import { attendanceOf } from './attendance'

const due = (...ids: string[]) => ({ studentInfoList: ids.map((objectId) => ({ objectId })) })
const signed = (states: Record<string, string | undefined>) =>
  Object.entries(states).map(([objectId, status]) => ({ objectId, status: status as 'present' }))

it.each([
  [due('a', 'b', 'c'), { a: 'present', b: 'late' }, '应到：3，实到：2，（出席：1，迟到：1，请假：1）'],
  [due('a', 'b'), { a: undefined, b: undefined }, '应到：2，实到：2，（出席：2）'],
  // somebody came who wasn't booked; a state that nobody knows
  [due('a'), { a: 'truant', b: 'present', c: 'ill' }, '应到：1，实到：1，（出席：1，旷课：2）'],
  [due(), { a: 'present' }, '暂无学生'],
  [undefined, {}, '暂无学生'],
])('counts who was due and who came: %#', (lesson, states, text) => {
  expect(attendanceOf({ lesson, studentInfoList: signed(states) })).toBe(text)
})
