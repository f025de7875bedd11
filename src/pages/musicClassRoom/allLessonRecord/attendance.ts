import type { LessonRecord } from '@/data/backend'
import { SIGN_STATE } from '@/data/camps'

interface Held {
  lesson?: { studentInfoList?: { objectId: string }[] }
  studentInfoList?: Pick<LessonRecord['studentInfoList'][number], 'objectId' | 'status'>[]
}

const STATES = [
  [SIGN_STATE.present, '出席'],
  [SIGN_STATE.late, '迟到'],
  [SIGN_STATE.leave, '请假'],
  [SIGN_STATE.truant, '旷课'],
] as const
type State = (typeof STATES)[number][0]

/** How many were due and how many came. Who isn't in the record is on leave; an unknown state counts as truant. */
export function attendanceOf({ lesson, studentInfoList: signed = [] }: Held): string {
  const due = lesson?.studentInfoList ?? []
  if (!due.length) return '暂无学生'
  const absent = due.filter(({ objectId }) => !signed.some((one) => one.objectId === objectId))
  const states: string[] = [...signed.map(({ status }) => status || SIGN_STATE.present), ...absent.map(() => 'leave')]

  const count = (state: State) =>
    states.filter((one) => one === state || (state === 'truant' && !STATES.some(([known]) => known === one))).length
  const parts = STATES.flatMap(([state, text]) => (count(state) ? `${text}：${count(state)}` : []))
  return `应到：${due.length}，实到：${count('present') + count('late')}，（${parts.join('，')}）`
}
