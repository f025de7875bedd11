import { isMany } from '@/data/lessons'
import type { Row } from '@/data/rows'
import {
  getCampMemberInfoByUserId,
  getRoomInByUserIdAndLessonId,
  getRoomOutByUserIdAndLessonId,
} from '@/services/camps'
import { succeeded } from '@/ui'

export type Lesson = Row<'appointmentLesson', 'course' | 'camp'>
export type Attending = NonNullable<Awaited<ReturnType<typeof personOf>>>

/** A member of the lesson's camp, with each coming and going; nobody for who has left the camp. */
async function personOf(userId: string, { objectId, camp }: Lesson, missing: string) {
  const [found, ins, outs] = await Promise.all([
    getCampMemberInfoByUserId(userId, camp?.objectId ?? ''),
    getRoomInByUserIdAndLessonId(userId, objectId),
    getRoomOutByUserIdAndLessonId(userId, objectId),
  ])
  const member = succeeded(found, missing) && found.data[0]
  if (!member) return
  return {
    ...member,
    ins: succeeded(ins, '获取进入琴房失败') ? ins.data : [],
    outs: succeeded(outs, '获取出去琴房失败') ? outs.data : [],
  }
}

/** Who belongs to a lesson, and in whose room it is. What can't be read is said and left out. */
export async function peopleOf(lesson: Lesson) {
  const [teacherId = ''] = lesson.teacherIdList
  const [teacher, ...found] = await Promise.all([
    personOf(teacherId, lesson, '获取老师信息失败'),
    ...lesson.studentIdList.map((id) => personOf(id, lesson, '获取学生信息失败')),
  ])
  const students = found.filter((student) => !!student)
  const host = isMany(lesson) ? teacher : students[0]
  return { room: host?.code ?? '', teachers: teacher ? [teacher] : [], students }
}
