import type { Course, Lesson } from '@/data/backend'
import { hasEnded } from '@/data/camps'
import { zoneNote } from '@/data/clock'
import { shortDay } from '@/data/dates'
import { dialogs } from '@/phone'
import { getLessonsBeside } from '@/services/camps'
import { allHold, answered, succeeded } from '@/ui'
import {
  compareDate,
  getNextNumDay,
  LESSONS_WITHOUT_ASKING,
  MAX_BATCH_RANGE_DAYS,
  MAX_LESSONS_PER_BATCH,
} from './series'

const isSure = async (content: string) => (await dialogs.modal({ title: '提示', content })) === 'confirm'
const goesOn = (content: string) => isSure(`${content}，确定要继续吗？`)

/** Whether a series of so many lessons may be made; a long one is asked about. */
export async function isSeriesAgreed(length: number, start: string, end: string) {
  const fits = allHold(
    [compareDate(getNextNumDay(start, MAX_BATCH_RANGE_DAYS), end) > 0, '多次排课目前只支持两个月的周期'],
    [!!length, '没有符合条件的课表'],
    [length <= MAX_LESSONS_PER_BATCH, '一次最多只能排20节课'],
  )
  if (!fits || length <= LESSONS_WITHOUT_ASKING) return fits
  return isSure(`一共将排${length}节课,\n日期范围为:${start}~${end},`)
}

/**
 * Two lessons of the same people at once are a slip, or else meant so; so is one that nobody pays for. `lessonId` is that of
 * a lesson that is changed.
 */
export async function areMeant(lessons: Lesson[], course: Pick<Course, 'settleType' | 'endDate'>, lessonId: string) {
  const last = lessons.at(-1)!
  if (hasEnded(course, last.lessonDate) && !(await goesOn(`这门课程的有效期到${course.endDate}为止`))) return false
  const beside = await answered(() => getLessonsBeside(lessonId, ...lessons), '正在加载中...')
  if (!succeeded(beside, '未知错误')) return false
  const [other] = beside.data
  if (!other) return true
  const there = [...other.teacherIdList, ...other.studentIdList]
  const busy = [...last.studentInfoList, ...last.teacherInfoList].find(({ objectId }) => there.includes(objectId))
  return goesOn(`${busy?.nickName}在${shortDay(other.lessonDate)} ${other.lessonStartTime}${zoneNote()}已有其他课程`)
}
