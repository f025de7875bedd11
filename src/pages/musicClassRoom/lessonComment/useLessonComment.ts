import { ref } from 'vue'
import { STUDENT_TAGS, TEACHER_TAGS } from '@/data/lessonTags'
import { toggled } from '@/data/values'
import { submitLessonCommitByLessonRecordId } from '@/services/camps'
import { me } from '@/services/currentUser'
import type { useTaskStore } from '@/store'
import { useSaving } from '@/ui'

export type Side = 'teacher' | 'student'

const TAGS = { teacher: TEACHER_TAGS.flatMap(({ tags }) => tags), student: STUDENT_TAGS }

/** What one side says of a held lesson. It begins with what that side has said before. */
export function useLessonComment(
  record: ReturnType<typeof useTaskStore>['activeLessonRecord'],
  side: Side,
  leave: () => void | Promise<void>,
) {
  const before =
    side === 'teacher'
      ? { ...record.commentByTeacher, score: record.scoreByTeacher }
      : record.ratings?.find(({ studentId }) => studentId === me().objectId)

  const score = ref(before?.score || 5)
  const commentText = ref(before?.comment ?? '')
  const message = ref(before?.message ?? '')
  const tags = ref(TAGS[side].filter((tag) => before?.tagList?.includes(tag)))

  /** Of a teacher's topic one tag holds, and one stays. */
  const pickOne = (tag: string, topic: string[]) =>
    (tags.value = [...tags.value.filter((other) => !topic.includes(other)), tag])
  const toggle = (tag: string) => (tags.value = toggled(tags.value, tag))

  const isStored = ref(false)
  const isWritten = () => commentText.value !== (before?.comment ?? '') || message.value !== (before?.message ?? '')
  const submit = useSaving({
    begun: () => !isStored.value && isWritten(),
    write: () =>
      submitLessonCommitByLessonRecordId({
        lessonRecordId: record.objectId!,
        score: score.value,
        commentDetail: {
          comment: commentText.value,
          message: message.value,
          tagList: TAGS[side].filter((tag) => tags.value.includes(tag)),
        },
        commentRole: side,
      }),
    async done() {
      isStored.value = true
      await leave()
      return '评论成功'
    },
    failed: '评论失败',
  })
  return { score, commentText, message, tags, pickOne, toggle, submit }
}
