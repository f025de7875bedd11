import { expect, it } from 'vitest'
import { _getDefaultCourseDurationDetail } from '@/services/camps'
import { emptyTemplate, lastOr, withSlot } from './template'

const starts = (template: ReturnType<typeof emptyTemplate>) =>
  template.map(({ list }) => list.map(({ lessonStartTime }) => lessonStartTime).join(' '))

it('adds a start to several days, each in order, and twice when asked twice', () => {
  let template = withSlot(emptyTemplate(), '16:00', [1, 6])
  template = withSlot(template, '09:30', [1])
  template = withSlot(template, '10:00', [1, 6, 7])
  template = withSlot(template, '10:00', [7])
  expect(starts(template)).toEqual(['09:30 10:00 16:00', '', '', '', '', '10:00 16:00', '10:00 10:00'])
})

it('has 93 slots in the standard week, new lists each time', () => {
  const template = _getDefaultCourseDurationDetail()
  expect(template.map(({ list }) => list.length)).toEqual([9, 9, 9, 9, 9, 24, 24])
  expect([template[0]!.list[0], template[6]!.list.at(-1)]).toEqual([
    { lessonStartTime: '16:00', volume: 1 },
    { lessonStartTime: '20:00', volume: 1 },
  ])
  template[0]!.list.pop()
  expect(_getDefaultCourseDurationDetail()[0]!.list).toHaveLength(9)
})

it('brings back what was published last, however it was changed meanwhile', () => {
  const last = _getDefaultCourseDurationDetail()
  const template = lastOr(emptyTemplate(), last)
  template[0]!.list.pop()
  expect(starts(lastOr(template, last))).toEqual(starts(last))
  expect(lastOr(template, [])).toBe(template)
})
