import { afterEach, expect, it, vi } from 'vitest'
import { setAhead } from '@/data/clock'
import { lessonStart } from '@/data/lessons'
import { fakePhone } from '@/phone/fake'
import type { BookedLesson } from '@/services/camps'
import { useTimetable } from './useTimetable'

const HOUR = 3_600_000
const course = { courseName: '长笛' }
const lesson = { objectId: 'lesson', lessonDate: '2027-01-05', lessonStartTime: '16:00', course } as BookedLesson
afterEach(() => {
  setAhead(0)
  vi.unstubAllEnvs()
})

const timetable = () => useTimetable(async () => ({ code: '0000', info: '', data: { results: [lesson], count: 1 } }))

it.each([
  [6 * HOUR + 60_000, true],
  [6 * HOUR - 1000, false],
  [-HOUR, false],
])('a pupil gives a place back %i ms ahead, by the server’s clock: %s', async (ahead, isAsked) => {
  const modal = vi.fn(async () => 'cancel' as const)
  const toast = vi.fn()
  fakePhone({ dialogs: { modal, toast } })
  setAhead(lessonStart(lesson).getTime() - ahead - Date.now())
  await timetable().cancelForMe(lesson)
  expect([modal, toast].map(({ mock }) => mock.calls.length)).toEqual(isAsked ? [1, 0] : [0, 1])
  if (isAsked) expect(modal).toHaveBeenCalledWith({ title: '取消约课', content: '您确认取消01-05 周二 16:00的长笛?' })
})

it('abroad, the question and the refusal say whose time the lesson goes by', async () => {
  vi.stubEnv('TZ', 'Asia/Bangkok')
  const said: string[] = []
  const modal = async ({ content }: { content: string }) => (said.push(content), 'cancel' as const)
  fakePhone({ dialogs: { modal, toast: (text) => said.push(text) } })
  for (const ahead of [7 * HOUR, 5 * HOUR]) {
    setAhead(lessonStart(lesson).getTime() - ahead - Date.now())
    await timetable().cancelForMe(lesson)
  }
  expect(said).toEqual([
    '您确认取消01-05 周二 16:00（北京时间）的长笛?',
    '距当前时间6小时以内的课程不能取消预约（北京时间）',
  ])
})
