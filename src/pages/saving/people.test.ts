import { savePersonInfo } from '@/services/account'
import { createMusicCampUserInfoByUserId } from '@/services/camps'
import { toUser } from '@/services/camps/pointers'
import { removeMembers } from '@/services/bands'
import { nameStudent } from '@/services/relations'
import { create, findAll, get, pointer, update } from '@/services/request'
import { APP_TAG, saveNickname } from '@/services/rooms'
import { useAppStore } from '@/store'
import { takeBack, useSaving } from '@/ui'
import { holdOnEveryLine, type Road } from '@/services/testing/savingRoads'
import { testCamps, type CampWorld } from '@/services/testing/testCamps'
import { useBandEditor } from '../band/createBand/useBandEditor'
import { listed } from '../myStudent/people'
import { useRemoval } from '../myStudent/useRemoval'
import { useRooms } from '../musicClassRoom/musicRoom/useRooms'

const { camp } = testCamps()
type World = CampWorld & { user: string; relation: string }
const texts = { done: '保存成功', failed: '保存失败' }
/** One of the example rooms. */
const OTHERS = 'room000001'

/** As `camp`; the teacher has a cloud room, is in somebody else's, and has a pupil. */
async function begin() {
  const { world, ...made } = await camp('teacher')
  const { teacher, pupil } = world
  const place = { avatarUrl: '', city: '', country: '', gender: '', province: '', appTag: APP_TAG } as const
  const known = { ...place, unionId: `union-${teacher}`, nickName: 'teacher', phone: teacher }
  await update('appUserInfo', teacher, { unionId: known.unionId })
  const user = { ...known, ...(await create('musicClassUser', known)) }
  useAppStore().setMusicRoomUserInfo(user)
  const userInfo = pointer('musicClassUser', user.objectId)
  await create('musicClassRoom', { name: '一', userInfo, status: 'valid', boardRoomUUID: '', code: `${teacher}001` })
  await create('markRoomRelation', { userInfo, roomInfo: pointer('musicClassRoom', OTHERS) })
  const relation = { teacher: toUser(teacher), student: toUser(pupil), state: '1' } as const
  const { objectId } = await create('studentRelationShip', relation)
  return { ...made, world: { ...world, user: user.objectId, relation: objectId } }
}

const roomsOf = async ({ user }: World) => {
  const rooms = await findAll('musicClassRoom', { where: { userInfo: pointer('musicClassUser', user) } })
  return rooms.map(({ name, status, type, number, code }) => ({ name, status, type, number, place: code.slice(-3) }))
}
const joinedBy = ({ user }: World) =>
  findAll('markRoomRelation', { where: { userInfo: pointer('musicClassUser', user) } })

/** The room tab; a manager of rooms comes back to lists that are read anew. */
async function roomTab() {
  const rooms = useRooms(() => {})
  await rooms.flashRoomList()
  return rooms
}
const ofRooms = { begin, left: roomsOf }

const told = {
  name: '小雨',
  gender: '',
  from: '晨光',
  reference: '林老师',
  city: '',
  musician: '长笛',
  age: '',
  l_age: '',
}
const resume = {
  headImg: 'a.png',
  remarkName: '林老师',
  musicianTag: '长笛',
  teachAge: '3',
  educationVitae: '音乐学院',
}

const resumesOf = ({ teacher }: World) => findAll('musicCampUserInfo', { where: { appUserInfo: toUser(teacher) } })

const bandsOf = ({ teacher }: World) => findAll('bandList', { where: { creator: toUser(teacher) } })
const membersOf = ({ band = '' }: { band?: string }) =>
  findAll('bandUserRelation', { where: { band: pointer('bandList', band) } })

/** The teacher leads a band, in which the pupil and a friend play. */
async function beginBand() {
  const { world, ...made } = await begin()
  const about = { bandName: '晨光', className: '管乐团', partList: ['长笛'] }
  const { objectId: band } = await create('bandList', { ...about, creator: toUser(world.teacher) })
  const place = { band: pointer('bandList', band), partName: '长笛', role: '2' } as const
  const player = await create('bandUserRelation', { ...place, member: toUser(world.pupil) })
  const friend = await create('bandUserRelation', { ...place, member: toUser('student001') })
  return { ...made, world: { ...world, band, player: player.objectId, friend: friend.objectId } }
}

const ROADS: Record<string, Road<World>> = {
  'a cloud room': {
    ...ofRooms,
    async open() {
      const { createNewRoom } = await roomTab()
      return (word) => createNewRoom(word, 'multi', 3)
    },
    isSeen: async (world) => (await roomsOf(world)).length > 1,
  },
  'the name of a room': {
    ...ofRooms,
    async open() {
      const { roomList, renameRoom } = await roomTab()
      return () => renameRoom(roomList.value[0]!, '三')
    },
    isSeen: async (world) => (await roomsOf(world))[0]!.name === '三',
  },
  'a room that is deleted': {
    ...ofRooms,
    async open() {
      const { removeRoom } = await roomTab()
      return () => removeRoom(0)
    },
    isSeen: async (world) => (await roomsOf(world))[0]!.status === 'delete',
  },
  'a room that is joined': {
    async begin() {
      const made = await begin()
      const owner = pointer('musicClassUser', made.world.pupil)
      const room = { name: '四', userInfo: owner, status: 'valid', boardRoomUUID: '', code: made.world.pupil } as const
      await create('musicClassRoom', room)
      return made
    },
    async open({ pupil }) {
      const { joinRoom } = await roomTab()
      return () => joinRoom(pupil)
    },
    left: async (world) => (await joinedBy(world)).map(() => ({})),
    isSeen: async (world) => (await joinedBy(world)).length > 1,
  },
  'a room that is left': {
    begin,
    async open() {
      const { quitRoom } = await roomTab()
      return () => quitRoom(0)
    },
    left: joinedBy,
    isSeen: async (world) => !(await joinedBy(world)).length,
  },
  'a nickname': {
    begin,
    open: async () => useSaving({ write: () => saveNickname('小雨'), ...texts }),
    left: ({ teacher, user }) =>
      Promise.all([get('appUserInfo', teacher), get('musicClassUser', user)]).then((rows) =>
        rows.map(({ nickName }) => ({ nickName })),
      ),
    isSeen: async ({ teacher }) => (await get('appUserInfo', teacher)).nickName === '小雨',
  },
  'what people tell about themselves': {
    begin,
    open: async ({ teacher }) =>
      useSaving({ write: (_draft, city: string) => savePersonInfo(teacher, { ...told, city }), ...texts }),
    async left({ teacher }) {
      const { personInfo, musicRefererInfo } = await get('appUserInfo', teacher)
      const rows = await findAll('musicRefererInfo', { where: { appUserInfo: toUser(teacher) } })
      return [{ personInfo, isLinked: musicRefererInfo?.objectId === rows[0]?.objectId }, ...rows]
    },
    isSeen: async ({ teacher }) => !!(await get('appUserInfo', teacher)).personInfo,
  },
  'a resume': {
    begin,
    open: async () =>
      useSaving({
        write: (_draft, educationVitae: string) => createMusicCampUserInfoByUserId({ ...resume, educationVitae }),
        ...texts,
      }),
    async left(world) {
      const { musicCampUserInfo } = await get('appUserInfo', world.teacher)
      const rows = await resumesOf(world)
      return [{ isLinked: musicCampUserInfo?.objectId === rows[0]?.objectId }, ...rows]
    },
    isSeen: async (world) => !!(await resumesOf(world))[0]?.remarkName,
  },
  'a name for a pupil': {
    begin,
    open: async ({ relation }) => useSaving({ write: () => nameStudent(relation, '小雨'), ...texts }),
    left: async ({ relation }) => [await get('studentRelationShip', relation)],
    isSeen: async ({ relation }) => (await get('studentRelationShip', relation)).studentNickName === '小雨',
  },
  'a pupil who is removed': {
    begin,
    async open({ pupil }) {
      const { removeStudent } = useRemoval(() => {})
      return async () => removeStudent(listed(await get('appUserInfo', pupil)))
    },
    left: async ({ relation }) => [await get('studentRelationShip', relation)],
    isSeen: async ({ relation }) => (await get('studentRelationShip', relation)).state !== '1',
  },
  'a band': {
    begin,
    async open() {
      const editor = useBandEditor()
      await editor.open()
      editor.togglePart('长笛')
      return (word) => {
        editor.bandName.value = word
        return editor.save()
      }
    },
    async left(world) {
      const bands = await bandsOf(world)
      const members = await Promise.all(bands.map(({ objectId: band }) => membersOf({ band })))
      return [...bands, ...members.flat().map(({ member, partName, role }) => ({ member, partName, role }))]
    },
    isSeen: async ({ teacher }) => !!(await findAll('bandUserRelation', { where: { member: toUser(teacher) } })).length,
  },
}

holdOnEveryLine(ROADS)
holdOnEveryLine<Awaited<ReturnType<typeof beginBand>>['world']>({
  'a part that is added to a band': {
    begin: beginBand,
    async open({ band }) {
      const editor = useBandEditor()
      await editor.open(band)
      editor.togglePart('小号')
      return editor.save
    },
    left: bandsOf,
    isSeen: async (world) => (await bandsOf(world))[0]!.partList.length > 1,
  },
  'players who are removed from a band': {
    begin: beginBand,
    open: async (world) => {
      const players = (await membersOf(world)).map(({ objectId }) => objectId)
      return () => takeBack({ title: '', question: '', run: () => removeMembers(players), done: '移除成功' })
    },
    left: membersOf,
    isSeen: async (world) => !(await membersOf(world)).length,
  },
})
