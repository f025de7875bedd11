import { reactive, ref } from 'vue'
import type { Person } from '@/data/backend'
import { formatDate, formatTime } from '@/data/dates'
import type { Query } from '@/phone'
import {
  createClassRecord,
  getClassRecord,
  getCourseByCourseId,
  getCoursesOfRoom,
  getStudentBySelectedCourseId,
} from '@/services/camps'
import { toCourse, toMember, toUser } from '@/services/camps/terms'
import { me } from '@/services/currentUser'

type Named = Partial<Person> & { objectId: string }
const personOf = ({ objectId, nickName = '', avatarUrl = '' }: Named): Person => ({ objectId, nickName, avatarUrl })

/** A teacher's note of a lesson with one student: a new one, or one that is only to be read. */
export function useClassRecord() {
  const courseName = ref('课程')
  const student = ref<Person>()
  const isStored = ref(false)
  const now = new Date()
  const note = reactive({
    dateDay: formatDate(now),
    dateTime: formatTime(now),
    classContext: '',
    questionContext: '',
  })
  let courseId = ''
  let roomId = ''

  async function load(query: Query) {
    roomId = query.roomId ?? ''
    if (query.recordId) return show(query.recordId)
    return roomId ? ofRoom() : ofCourse(query.courseId ?? '', query.studentId ?? '')
  }

  async function show(recordId: string) {
    isStored.value = true
    const { data: record } = await getClassRecord(recordId)
    if (!record) return
    const [dateDay = '', dateTime = ''] = record.startDate?.iso.split(' ') ?? []
    const { recordContext: classContext = '', questionContext = '' } = record
    Object.assign(note, { dateDay, dateTime, classContext, questionContext })
    courseName.value = record.course.courseName
    student.value = record.studentInfoList[0]
  }

  async function ofCourse(id: string, studentId: string) {
    const { data: course } = await getCourseByCourseId(id)
    if (!course) return
    courseId = id
    courseName.value = course.courseName
    const { data: selections = [] } = await getStudentBySelectedCourseId(id)
    const selection = selections.find((one) => one.student.objectId === studentId)
    if (selection) student.value = personOf(selection.student)
  }

  /** The room's member, and a course of theirs: one that the user teaches, if there is any. */
  async function ofRoom() {
    const { data: selections = [] } = await getCoursesOfRoom(roomId)
    const taught = selections.find(({ course }) => course.teacherIdList?.includes(me().objectId)) ?? selections[0]
    if (!taught) return
    courseId = taught.course.objectId
    courseName.value = taught.course.courseName
    student.value = personOf(taught.student)
  }

  /** Answers whether it is stored; without a student or a course there is nothing to store. */
  async function save() {
    if (!courseId || !student.value) return false
    const { code } = await createClassRecord({
      startDate: { __type: 'Date', iso: `${note.dateDay} ${note.dateTime}` },
      recordContext: note.classContext,
      questionContext: note.questionContext,
      course: toCourse(courseId),
      teacher: toUser(me().objectId),
      studentIdList: [student.value.objectId],
      studentInfoList: [student.value],
      ...(roomId && { room: toMember(roomId) }),
    })
    return code === '0000'
  }
  return { courseName, student, isStored, note, load, save }
}
