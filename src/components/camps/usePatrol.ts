import type { HandedRow } from '@/data/rows'
import { dialogs } from '@/phone'
import { getCampRelationByUserIdAndCampId, getMusicRoomAuthority, toRoomMonitor } from '@/services/camps'
import { useOnce } from '@/ui'
import { isOpen, mayFilm, openLessonRoom } from './useLessonRoom'

type Held = HandedRow<'lessonRecord'>

/** For managers and staff: looking into a lesson under way, unseen or as a visitor. */
export function usePatrol() {
  const watchStudent = useOnce(async ({ student, course }: Held) => {
    const found = await getCampRelationByUserIdAndCampId(student?.objectId ?? '', course?.camp?.objectId ?? '')
    if (!found.data) return dialogs.toast('无法找到琴房，进入琴房失败')
    const { code } = await toRoomMonitor(found.data.code)
    dialogs.toast(code === '0000' ? '正在进入琴房' : '进入琴房失败')
  }, 1000)

  // one guard for both ways into a teacher's room
  const enterMany = useOnce((run: () => Promise<unknown>) => run(), 1000)

  async function patrol(record: Held) {
    if (record.type !== 'lesson-multi-room') return watchStudent(record)
    if (!(await getMusicRoomAuthority())) return dialogs.toast('请确认录音和相机权限已打开')
    if (isOpen(record.lesson ?? {})) await enterMany(() => toRoomMonitor(record.teacherMember?.code ?? ''))
  }

  async function visit({ lesson, course, teacherMember }: Held) {
    const content = '您将进入课堂内听课，在课堂中可与老师学生互动。'
    if ((await dialogs.modal({ title: '提示', content })) !== 'confirm' || !(await mayFilm())) return
    if (!isOpen(lesson ?? {})) return
    await enterMany(() => openLessonRoom({ ...lesson, course }, teacherMember ?? {}, { many: true, visitor: true }))
  }
  return { patrol, visit }
}
