import type { Person } from '@/data/backend'
import { idsOf, nameOf, without } from '@/data/camps'
import type { Listed } from '@/data/names'
import { NOTHING, type ServiceResult } from '@/data/result'
import type { HandedRow, Row } from '@/data/rows'
import { getMembersAmong, getStudentBySelectedCourseId } from '@/services/camps'
import { succeeded } from '@/ui'

export type Course = Omit<Row<'course'>, 'teacher'>
/** With the number that tells namesakes apart. It isn't written into lessons. */
export type Candidate = Person & Listed

const byName = (a: Candidate, b: Candidate) => (a.nickName < b.nickName ? -1 : Number(a.nickName > b.nickName))

/**
 * Who can be chosen: the course's people, as the lesson knows them; only the lesson's own when the course has fewer. Whoever
 * is in the lesson is always among them, or they would be out with the next choice.
 */
export function candidates(ofCourse: Candidate[] = [], ofLesson: Person[] = []): Candidate[] {
  const people = ofCourse.length < ofLesson.length ? ofLesson : [...ofCourse, ...without(ofLesson, ofCourse)]
  return people
    .map((person) => ({ ...person, ...ofLesson.find(({ objectId }) => objectId === person.objectId) }))
    .sort(byName)
}

/** The data; of a failure it says what is missing. */
export const read = <T>(found: ServiceResult<T>) =>
  succeeded(found, { [NOTHING]: '获取课程信息失败', else: '其他错误' }) ? found.data : undefined

/** An ensemble lists its students; of other courses it is who has chosen them. */
async function studentsOf({ objectId, studentInfoList = [] }: Course) {
  const selections = read(await getStudentBySelectedCourseId(objectId))
  const choosing = selections?.map(({ student, studentMember }) => ({
    memberId: studentMember.objectId,
    objectId: student.objectId,
    avatarUrl: student.avatarUrl ?? '',
    nickName: nameOf({ ...studentMember, userInfo: student }),
    code: studentMember.code,
  }))
  return choosing && [...choosing, ...without(studentInfoList, choosing)]
}

/** For a lesson of the course, or a new one. Whoever has left the camp can't be put into its lessons any more. */
export async function candidatesFor(course: Course, lesson?: HandedRow<'appointmentLesson'>) {
  const { teacherInfoList: teachers = [], studentInfoList: students = [] } = lesson ?? {}
  const ofCourse = await studentsOf(course)
  if (!ofCourse) return
  const members = read(await getMembersAmong(course.camp.objectId, [...(course.teacherInfoList ?? []), ...ofCourse]))
  if (!members) return
  const there = [...members, ...idsOf(teachers), ...idsOf(students)]
  const isThere = ({ objectId }: Person) => there.includes(objectId)
  return {
    teachers: candidates(course.teacherInfoList, teachers).filter(isThere),
    students: candidates(ofCourse, students).filter(isThere),
  }
}
