import { pointer, type Room } from '../../src/data/backend'
import type { Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'
import type { Media } from './media'

/** The last one was deleted by its owner. */
const ROOMS: Pick<Room, 'name' | 'type' | 'number' | 'status'>[] = [
  { name: '小雨的琴房', status: 'valid' },
  { name: '重奏排练厅', type: 'multi', number: 11, status: 'valid' },
  { name: '考级录制', type: 'record', number: 1, status: 'valid' },
  { name: '去年的琴房', status: 'delete' },
]

/** The cloud rooms of 林老师, and those that 小雨 has joined. */
export function seedRooms(store: Store, media: Media) {
  const [owner, guest] = ['teacher001', 'student001'].map((id, i) => {
    const { unionId = '', nickName = '', avatarUrl = '', mobilePhoneNumber: phone } = store.get('appUserInfo', id)!
    const empty = { city: '', country: '', gender: '', province: '' } as const
    const objectId = rowId('roomuser', i + 1)
    store.create(
      'musicClassUser',
      { appTag: 'MUSIC_CLASS_Vexa', unionId, nickName, avatarUrl, phone, ...empty },
      { objectId },
    )
    return { phone, pointer: pointer('musicClassUser', objectId) }
  })

  ROOMS.forEach((room, i) => {
    const boardRoomUUID = rowId('board-r', i + 1)
    store.create('_Board', { pages: [] }, { objectId: boardRoomUUID })
    const code = owner!.phone + rowId('', i + 1).slice(-3)
    store.create(
      'musicClassRoom',
      { ...room, userInfo: owner!.pointer, boardRoomUUID, code, scoreList: media.sheets },
      { objectId: rowId('room', i + 1), created: dayAt(-50 + i) },
    )
  })
  for (const number of [1, 4]) {
    const roomInfo = pointer('musicClassRoom', rowId('room', number))
    store.create('markRoomRelation', { userInfo: guest!.pointer, roomInfo }, { objectId: rowId('mark', number) })
  }
}
