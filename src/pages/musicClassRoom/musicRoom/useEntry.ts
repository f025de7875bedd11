import { mayFilm } from '@/components/camps/useLessonRoom'
import { calledAs } from '@/data/names'
import { pause } from '@/data/pause'
import type { HandedRow } from '@/data/rows'
import { dialogs, type RtcRoomParams, storage } from '@/phone'
import { enterRoom, getBoardRoomToken, getRoomChannelParams, type RoomMethod } from '@/services/rooms'
import { useAppStore } from '@/store'
import { useOnce } from '@/ui'

export type EnteredRoom = HandedRow<'musicClassRoom'> & { isVisitor?: boolean }

/** How long after one entry no other begins. */
const PAUSE = 800

const methodOf = ({ type, number }: EnteredRoom): RoomMethod => {
  if (type === 'record') return 'showRecordVideo'
  if (type !== 'multi') return 'show'
  return number === 11 ? 'showMore' : 'showOnetoN'
}

async function open(room: EnteredRoom) {
  const user = useAppStore().musicRoomUser
  const { objectId: bmobUserId } = user
  const { objectId: roomObjectId = '', boardRoomUUID = '' } = room
  const resources = storage.get('resourceList')
  const channel = await getRoomChannelParams(room, bmobUserId)
  const board = await getBoardRoomToken(boardRoomUUID)
  if (board.code !== '0000' || channel.code !== '0000' || !resources) return dialogs.toast('进入白板房间失败')

  const method = methodOf(room)
  const params: RtcRoomParams = {
    ...channel.data,
    boardRoomUUID,
    roomObjectId,
    buildVersion: String(resources.packageVer),
    bmobUserId,
    ...((method === 'show' || method === 'showRecordVideo') && { language: 'chinese' }),
    ...(method !== 'show' && { nickName: calledAs(user), isVisitor: room.isVisitor ? 'isVisitor' : 'user' }),
  }
  await enterRoom(method, params, () => dialogs.toast('进入白板房间成功'))
}

/** The way from a room's card into the live room. */
export function useEntry() {
  const enterOnce = useOnce(async (room: EnteredRoom) => {
    await dialogs.modal({ title: '提示', content: '请不要在琴房等候太长时间。' })
    try {
      await open(room)
    } catch (error) {
      console.error('room:', error)
      return dialogs.toast('视频房间失败')
    }
    await pause(PAUSE)
  })
  return async (room: EnteredRoom) => {
    if (await mayFilm()) await enterOnce(room)
  }
}
