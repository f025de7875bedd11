import { afterEach, expect, it, vi } from 'vitest'
import { setAhead } from '@/data/clock'
import { lessonStart } from '@/data/lessons'
import { fakePhone } from '@/phone/fake'
import type { BookedLesson } from '@/services/camps'
import { useTimetable } from './useTimetable'

const HOUR = 3_600_000
const course = { courseName: '长笛' }
const lesson = { objectId: 'lesson', lessonDate: '2027-01-05', lessonStartTime: '16:00', course } as BookedLesson
afterEach(() => setAhead(0))

it.each([
  [6 * HOUR + 60_000, true],
  [6 * HOUR - 1000, false],
  [-HOUR, false],
])('a pupil gives a place back %i ms ahead, by the server’s clock: %s', async (ahead, isAsked) => {
  const modal = vi.fn(async () => 'cancel' as const)
  const toast = vi.fn()
  fakePhone({ dialogs: { modal, toast } })
  setAhead(lessonStart(lesson).getTime() - ahead - Date.now())
  await useTimetable(async () => ({ code: '0000', info: '', data: { results: [lesson], count: 1 } })).cancelForMe(
    lesson,
  )
  expect([modal, toast].map(({ mock }) => mock.calls.length)).toEqual(isAsked ? [1, 0] : [0, 1])
  if (isAsked) expect(modal).toHaveBeenCalledWith({ title: '取消约课', content: '您确认取消01-05 周二 16:00的长笛?' })
})
