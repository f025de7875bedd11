import type { HandedRow } from '@/data/rows'
import { dialogs } from '@/phone'
import { arriving } from '@/phone/arriving'
import {
  getLessonByLessonId,
  getLessonRoom,
  getMusicRoomAuthority,
  isEnable2InLessonRoom,
  joinMusicRoomButtonLog,
  lessonRoomParams,
  toCloudClassForMultiBoard,
  toCloudClassForMultiLimit_11,
  toCloudClassForSingle,
} from '@/services/camps'
import { me } from '@/services/currentUser'
import { isStillOpen } from '@/services/rooms'
import { registeRefresh } from '@/store'
import { covered, useOnce } from '@/ui'

type Lesson = HandedRow<'appointmentLesson'>

const USE_OF_CAMERA = '相机麦克风存储权限使用说明:进去视频课堂时需要使用相机和麦克风和存储权限'

const tellFailure = () => dialogs.toast('进入琴房失败', { ms: 2000 })

/** Says what camera and microphone are for, then asks for them. */
export async function mayFilm() {
  if ((await dialogs.modal({ title: '提示', content: USE_OF_CAMERA })) !== 'confirm') return false
  if (await getMusicRoomAuthority()) return true
  dialogs.toast('请确认录音和相机权限已打开')
  return false
}

/** Whether the lesson's room is open; says why it isn't. */
export function isOpen(lesson: Lesson) {
  const { code, info } = isEnable2InLessonRoom(lesson)
  if (code !== '0000') dialogs.toast(info)
  return code === '0000'
}

export const openLessonRoom = (
  lesson: Lesson,
  member: HandedRow<'campMember'>,
  room: { many: boolean; visitor?: boolean },
) => {
  const params = lessonRoomParams(lesson, member, room)
  if (!room.many) return toCloudClassForSingle(params)
  return lesson.course?.courseBoard === 'board'
    ? toCloudClassForMultiBoard(params)
    : toCloudClassForMultiLimit_11(params)
}

/**
 * The way from a lesson of the timetable into its live room. `entered` hears of it right before, and `changed` when the
 * timetable shows it as it was.
 */
export function useLessonRoom(entered: (lessonId: string) => void, changed: () => unknown) {
  const enterOnce = useOnce(async (lesson: Lesson, campId: string) => {
    const found = await getLessonRoom(lesson, campId)
    if (found.code !== '0000') return tellFailure()
    const { member, many } = found.data
    registeRefresh('music-camp', true, ['record'])
    entered(lesson.objectId!)
    joinMusicRoomButtonLog(lesson.objectId!)
    await openLessonRoom(lesson, member, { many })
  }, 1000)

  async function follow({ objectId = '', updatedAt }: Lesson, campId: string) {
    const { data: lesson } = await arriving(getLessonByLessonId(objectId))
    if (!lesson) return tellFailure()
    const isIn = [...lesson.teacherIdList, ...lesson.studentIdList].includes(me().objectId)
    const isTheirs = isIn && lesson.status !== 'delete'
    if (!isTheirs || lesson.updatedAt !== updatedAt) void changed()
    if (!isTheirs) return dialogs.toast('这节课的安排有变动，请看最新的课表')
    const goesOn = isEnable2InLessonRoom(lesson).code === '0002' && (await isStillOpen(objectId))
    if (goesOn || isOpen(lesson)) await enterOnce(lesson, campId)
  }
  async function enter(lesson: Lesson, campId: string) {
    if (!(await mayFilm())) return
    await covered(() => follow(lesson, campId)).catch((error) => {
      console.error('lesson room:', error)
      tellFailure()
    })
  }
  return { enter }
}
