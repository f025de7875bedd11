import { CLASS_URL, nameOf } from '@/data/camps'
import { now, zoneNote } from '@/data/clock'
import { hostOf, isMany, lessonEnd, lessonStart, ROOM_LEAD_TIME } from '@/data/lessons'
import type { ServiceResult } from '@/data/result'
import type { HandedRow } from '@/data/rows'
import type { RtcRoomParams } from '@/phone'
import { useTaskStore } from '@/store'
import { me } from '../currentUser'
import { getAudioAuthorityWithPermissionHint, getCameraAuthorityWithPermissionHint } from '../permissions'
import { enterRoom } from '../rooms'
import { type CampMember, getCampRelationByUserIdAndCampId } from './members'

export { toRoomMonitor } from '../rooms'

type Lesson = HandedRow<'appointmentLesson'>

const HINT = '云琴房功能需要录音和相机权限，请允许打开相应的权限'

/** Microphone and camera, in this order. */
export async function getMusicRoomAuthority() {
  try {
    await getAudioAuthorityWithPermissionHint(HINT)
    await getCameraAuthorityWithPermissionHint(HINT)
    return true
  } catch {
    return false
  }
}

function isOpen(lesson: Lesson, after: number, early: string, late: string): ServiceResult {
  const { lessonDate = '', lessonStartTime = '', length = NaN } = lesson
  const start = lessonStart({ lessonDate, lessonStartTime }).getTime()
  const end = lessonEnd({ lessonDate, lessonStartTime, length }).getTime()
  if (Number.isNaN(start + end)) return { code: '9999', info: 'judge lesson start time error' }
  const time = now().getTime()
  if (time < start - ROOM_LEAD_TIME) return { code: '0001', info: `当前课程还未开始${zoneNote()}，${early}` }
  if (time > end + after) return { code: '0002', info: `当前课程已经结束${zoneNote()}，${late}` }
  return { code: '0000', info: '', data: undefined }
}

/** From 5 minutes before the lesson to its end; `info` is the text to show. */
export const isEnable2InLessonRoom = (lesson: Lesson) =>
  isOpen(lesson, 0, '请提前5分钟再来上课。', '请选择其他课程上课。')

/** For staff, who may also look in for 5 minutes afterwards. */
export const isEnable2checkRoom = ({ lesson }: HandedRow<'lessonRecord'>): ServiceResult =>
  lesson?.objectId
    ? isOpen(lesson, ROOM_LEAD_TIME, '请在课程的上课时段来检查琴房上课情况。', '请选择其他课程检查琴房上课情况。')
    : { code: '0003', info: '此课程已结束，无需进入琴房查看。' }

/** The room that a lesson is held in. */
export async function getLessonRoom(
  lesson: Lesson,
  campId: string,
): Promise<ServiceResult<{ member: CampMember; many: boolean }>> {
  const { course, studentIdList = [], teacherIdList = [] } = lesson
  const many = isMany({ course, studentIdList })
  const owner = hostOf({ course, studentIdList, teacherIdList })
  if (!owner) return { code: '0001', info: 'nobody is in the lesson' }
  const found = await getCampRelationByUserIdAndCampId(owner, campId)
  if (found.code !== '0000') return found
  return found.data ? { ...found, data: { member: found.data, many } } : { code: '0001', info: 'no membership' }
}

/** What the live room is told of a camp's lesson. It fetches its own id and token. */
export function lessonRoomParams(
  { objectId: lessonId = '', course }: Lesson,
  { code = '', objectId = '' }: HandedRow<'campMember'>,
  { many, visitor = false }: { many: boolean; visitor?: boolean },
): RtcRoomParams {
  const option = {
    type: many ? 'lesson-multi-room' : 'lesson-single-room',
    lessonId,
    campMemberId: '',
    ...(visitor && { role: 'vistor', memberLimit: 11 }),
  }
  const classUrl = !many ? CLASS_URL.single : course?.courseBoard === 'board' ? CLASS_URL.board : CLASS_URL.multi
  return {
    uid: '',
    appId: '',
    channel: code,
    token: '',
    boardRoomUUID: encodeURIComponent(JSON.stringify(option)),
    roomObjectId: objectId,
    buildVersion: `urlOption_${classUrl}`,
    bmobUserId: me().objectId,
    language: 'chinese',
    nickName: nameOf({ ...useTaskStore().campRelation, userInfo: me() }),
    isVisitor: 'user',
  }
}

export const toCloudClassForSingle = (params: RtcRoomParams) => enterRoom('showRecordVideo', params)
export const toCloudClassForMultiLimit_11 = (params: RtcRoomParams) => enterRoom('showMore', params)
export const toCloudClassForMultiBoard = (params: RtcRoomParams) =>
  enterRoom('showMore', { ...params, type: 'showPPT' })
