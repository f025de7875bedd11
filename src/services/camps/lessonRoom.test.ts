import { afterEach, expect, it, vi } from 'vitest'
import { setAhead } from '@/data/clock'
import { lessonStart } from '@/data/lessons'
import { isEnable2InLessonRoom } from './lessonRoom'

const lesson = { lessonDate: '2027-01-05', lessonStartTime: '16:00', length: 30 }

afterEach(() => {
  setAhead(0)
  vi.unstubAllEnvs()
})

it.each([
  [-6, '当前课程还未开始（北京时间），请提前5分钟再来上课。'],
  [-5, ''],
  [29, ''],
  [31, '当前课程已经结束（北京时间），请选择其他课程上课。'],
])('%d minutes after a lesson’s start its room says to a pupil abroad: "%s"', (minutes, text) => {
  vi.stubEnv('TZ', 'Asia/Bangkok')
  setAhead(lessonStart(lesson).getTime() + minutes * 60_000 - Date.now())
  expect(isEnable2InLessonRoom(lesson).info).toBe(text)
})
