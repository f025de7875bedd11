import { now } from '@/data/clock'
import { MINUTE } from '@/data/durations'
import { COMMENT_PROMPT_LEAD, lessonEnd } from '@/data/lessons'
import { pages } from '@/phone'
import { getCurrentLessonRecordByAppointID } from '@/services/camps'
import { useTaskStore } from '@/store'

/** Who comes back from a lesson that is nearly over is asked, once, to write the report or to rate the teacher. */
export function useJudgement() {
  let entered: { appointListID: string; role: 'teacher' | 'student' } | undefined

  async function offer() {
    if (!entered) return
    const { appointListID, role: type } = entered
    entered = undefined
    const { data: record } = await getCurrentLessonRecordByAppointID(appointListID)
    // the room may have been full
    if (!record?.lesson || !record.wasThere) return
    useTaskStore().setActiveLessonRecord(record)
    // whole minutes: in the minute of the limit it is still too early
    const limit = lessonEnd(record.lesson).getTime() - COMMENT_PROMPT_LEAD
    if (Math.floor(now().getTime() / MINUTE) > Math.floor(limit / MINUTE))
      await pages.open('/pages/musicClassRoom/lessonComment/lessonComment', { type })
  }
  return { enter: (lesson: NonNullable<typeof entered>) => (entered = lesson), offer }
}
