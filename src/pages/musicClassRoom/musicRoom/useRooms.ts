import { ref, shallowRef } from 'vue'
import { dialogs } from '@/phone'
import {
  cancelMarkRelation,
  createRoom,
  deleteRoom,
  getAllRoom,
  getAllRoomRelation,
  getMusicUserId,
  getRoomDetailByCode,
  type JoinedRoom,
  markRoomDetail,
  type OwnRoom,
  type RoomType,
  updateRoomName,
} from '@/services/rooms'
import { covered, succeeded, useOnce } from '@/ui'
import type { EnteredRoom } from './useEntry'

/** The user's own rooms and those that they have joined. */
export function useRooms(visit: (room: EnteredRoom) => unknown) {
  const roomList = shallowRef<OwnRoom[]>([])
  const roomRelationList = shallowRef<JoinedRoom[]>([])
  const roomHint = ref('加载中。。。')

  async function flashRoomList() {
    try {
      roomList.value = await getAllRoom()
      roomRelationList.value = await getAllRoomRelation()
      roomHint.value = '您还没有创建琴房'
    } catch (error) {
      console.error('rooms:', error) // what was shown stays
    }
  }

  async function createNewRoom(name: string, type: RoomType, number: number) {
    const made = await covered(() => createRoom(name, type, number), '创建琴房中')
    if (!succeeded(made, '创建琴房失败')) return
    roomList.value = [...roomList.value, made.data]
    dialogs.toast('创建琴房成功')
  }

  /** With "-1" behind the number the user only looks in, as a visitor. */
  async function join(text: string): Promise<string | undefined> {
    const isVisitor = text.endsWith('-1')
    const room = await getRoomDetailByCode(isVisitor ? text.slice(0, -2) : text)
    if (!room) return '无效的琴房，请确认琴房号'
    if (room.userInfo.objectId === getMusicUserId()) return '自己创建的琴房'
    if (isVisitor) return void visit({ ...room, isVisitor })
    if ((await markRoomDetail(room.objectId)).code !== '0000') return '加入失败'
    void flashRoomList()
    return '加入成功'
  }
  const joinRoom = useOnce(async (text: string) => {
    const told = await join(text).catch(() => '加入失败')
    if (told) dialogs.toast(told)
  })

  async function renameRoom({ objectId }: OwnRoom, name: string) {
    try {
      await updateRoomName(objectId, name)
      roomList.value = roomList.value.map((room) => (room.objectId === objectId ? { ...room, name } : room))
      dialogs.toast('修改名称成功')
    } catch {
      dialogs.toast('修改名称失败')
    }
  }

  const confirms = async (title: string, what: string, name: string) =>
    (await dialogs.modal({ title, content: `您确定要${what}${name}吗？`, confirmText: '确定' })) === 'confirm'

  async function removeRoom(index: number) {
    const { objectId, name } = roomList.value[index]!
    if (!(await confirms('删除琴房', '删除', name))) return
    try {
      await covered(() => deleteRoom(objectId))
      roomList.value = roomList.value.filter((room) => room.objectId !== objectId)
      dialogs.toast('删除琴房成功')
    } catch {
      dialogs.toast('删除琴房失败')
    }
  }

  async function quitRoom(index: number) {
    const { objectId, roomInfo } = roomRelationList.value[index]!
    if (!(await confirms('退出琴房', '退出', roomInfo.name))) return
    try {
      await cancelMarkRelation(objectId)
      roomRelationList.value = roomRelationList.value.filter((mark) => mark.objectId !== objectId)
    } catch (error) {
      console.error('leave a room:', error) // the card stays
    }
  }

  return {
    roomList,
    roomRelationList,
    roomHint,
    flashRoomList,
    createNewRoom,
    joinRoom,
    renameRoom,
    removeRoom,
    quitRoom,
  }
}
