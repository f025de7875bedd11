import { ref } from 'vue'
import type { HandedRow } from '@/data/rows'
import { STUDENT_TAGS, TEACHER_TAGS } from '@/data/lessonTags'
import { submitLessonCommitByLessonRecordId } from '@/services/camps'

export type Side = 'teacher' | 'student'

const TAGS = { teacher: TEACHER_TAGS.flatMap(({ tags }) => tags), student: STUDENT_TAGS }

/** What one side says of a held lesson. It begins with what that side has said before. */
export function useLessonComment(record: HandedRow<'lessonRecord'>, side: Side) {
  const [before, scoreBefore] =
    side === 'teacher'
      ? [record.commentByTeacher, record.scoreByTeacher]
      : [record.commentByStudent, record.scoreByStudent]
  const kept = before?.comment ? before : undefined

  const score = ref(scoreBefore || 5)
  const commentText = ref(kept?.comment ?? '')
  const message = ref(kept?.message ?? '')
  const tags = ref(TAGS[side].filter((tag) => kept?.tagList?.includes(tag)))

  /** Of a teacher's topic one tag holds, and one stays. */
  const pickOne = (tag: string, topic: string[]) =>
    (tags.value = [...tags.value.filter((other) => !topic.includes(other)), tag])
  const toggle = (tag: string) =>
    (tags.value = tags.value.includes(tag) ? tags.value.filter((other) => other !== tag) : [...tags.value, tag])

  const submit = () =>
    submitLessonCommitByLessonRecordId({
      lessonRecordId: record.objectId!,
      score: score.value,
      commentDetail: {
        comment: commentText.value,
        message: message.value,
        tagList: TAGS[side].filter((tag) => tags.value.includes(tag)),
      },
      commentRole: side,
    })
  return { score, commentText, message, tags, pickOne, toggle, submit }
}
