import type { HandedRow } from '@/data/rows'
import { dialogs } from '@/phone'
import { getLessonByLessonId, getLessonRoom, getMusicRoomAuthority, toRoomMonitor } from '@/services/camps'
import { useOnce } from '@/ui'
import { isOpen, mayFilm, openLessonRoom } from './useLessonRoom'

type Held = HandedRow<'lessonRecord'>

/** The lesson of a record and its room, as they are now: its people may have changed since the list was loaded. */
async function lessonOf({ lesson: known, course }: Held) {
  const { data: lesson } = await getLessonByLessonId(known?.objectId ?? '')
  const { data: room } = lesson ? await getLessonRoom(lesson, course?.camp?.objectId ?? '') : {}
  if (lesson && room) return { lesson, ...room }
  dialogs.toast('无法找到琴房，进入琴房失败')
}

/** For managers and staff: looking into a lesson under way, unseen or as a visitor. */
export function usePatrol() {
  // one guard for both ways
  const once = useOnce((run: () => Promise<unknown>) => run(), 1000)

  const patrol = (record: Held) =>
    once(async () => {
      const found = await lessonOf(record)
      if (!found) return
      const { lesson, member, many } = found
      if (many && !(await getMusicRoomAuthority())) return dialogs.toast('请确认录音和相机权限已打开')
      if (many && !isOpen(lesson)) return
      const { code } = await toRoomMonitor(member.code)
      if (!many) dialogs.toast(code === '0000' ? '正在进入琴房' : '进入琴房失败')
    })

  async function visit(record: Held) {
    const content = '您将进入课堂内听课，在课堂中可与老师学生互动。'
    if ((await dialogs.modal({ title: '提示', content })) !== 'confirm' || !(await mayFilm())) return
    await once(async () => {
      const found = await lessonOf(record)
      if (found && isOpen(found.lesson)) await openLessonRoom(found.lesson, found.member, { many: true, visitor: true })
    })
  }
  return { patrol, visit }
}
