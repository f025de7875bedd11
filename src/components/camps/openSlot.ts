import type { Lesson, Person } from '@/data/backend'
import { nameOf } from '@/data/camps'
import { zoneNote } from '@/data/clock'
import { SLOT_LENGTH } from '@/data/lessons'
import type { HandedRow } from '@/data/rows'
import { PASSED } from '@/services/camps'

/** Why no slot was opened; `text` for everything else. */
export const notOpened = (text: string) => ({
  [PASSED]: `已过时的时间不能开放预约，请选择以后的时间${zoneNote()}`,
  else: text,
})

/** Whose slots are opened: the member as others see them. */
export function teacherOf(member: HandedRow<'campMember'>): Person {
  const { objectId = '', avatarUrl = '' } = member.userInfo ?? {}
  return { objectId, avatarUrl, nickName: nameOf(member) }
}

/** A slot that nobody has booked yet: it has a teacher, but neither camp nor course. */
export const openSlot = (
  teacher: Person,
  { lessonDate, lessonStartTime, volume = 1 }: Pick<Lesson, 'lessonDate' | 'lessonStartTime'> & { volume?: number },
): Lesson => ({
  lessonDate,
  lessonStartTime,
  length: SLOT_LENGTH,
  volume,
  teacherInfoList: [teacher],
  teacherIdList: [teacher.objectId],
  studentIdList: [],
  studentInfoList: [],
  memberCount: 0,
})
