import { formatDateTime } from '@/data/dates'
import { create, findAll } from '@/services/request'
import { getCampLessonRecord } from '@/services/camps'
import { toCourse, toLesson, toUser } from '@/services/camps/pointers'
import { holdOnEveryLine, type Road } from '@/services/testing/savingRoads'
import { arranged, testCamps, type CampWorld } from '@/services/testing/testCamps'
import { useLessonComment } from '../musicClassRoom/lessonComment/useLessonComment'

const { camp } = testCamps()
type World = CampWorld & { record: string }

const ROADS: Record<string, Road<World>> = {
  'a rating': {
    async begin() {
      const { world, ...made } = await camp('pupil')
      const [lessonDate = '', lessonStartTime = ''] = formatDateTime(new Date()).slice(0, 16).split(' ')
      const begun = await create('appointmentLesson', arranged(world, { lessonDate, lessonStartTime }))
      const lesson = toLesson(begun.objectId)
      await create('lessonLog', { user: toUser(world.pupil), lesson, type: 'room-in' })
      const { objectId: record } = await create('lessonRecord', {
        lesson,
        course: toCourse(world.course),
        teacher: toUser(world.teacher),
        studentIdList: [world.pupil, 'another'],
        studentInfoList: [],
      })
      return { ...made, world: { ...world, record } }
    },
    async open({ record }) {
      const form = useLessonComment({ objectId: record }, 'student', () => {})
      Object.assign(form.message, { value: '谢谢' })
      return (word) => {
        Object.assign(form.commentText, { value: word })
        return form.submit()
      }
    },
    left: async ({ pupil }) => findAll('lessonRating', { where: { studentId: pupil } }),
    isSeen: async ({ camp }) => !!(await getCampLessonRecord(1, camp, 'student')).data?.[0]?.ratings.length,
  },
}

holdOnEveryLine(ROADS)
