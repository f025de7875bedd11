import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pointer } from '../../src/data/backend'
import type { Row } from '../backend/store'
import { openStore, type Store } from '../backend/store'
import { Visitor } from '../rights/visitor'
import { lessonOf } from '../seed/lessons'
import { testExamples } from '../testExamples'
import { filmsIn } from './films'
import { liveRooms } from './live'
import { mayEnter } from './mayEnter'
import { entryIn } from './messages'

const CAMP = 'cb46765657'
const at = (time: string) => new Date(`2027-03-01T${time}:00`)
vi.useFakeTimers({ now: at('12:00'), toFake: ['Date'] })
const examples = await testExamples()
vi.useRealTimers()

let store: Store
let rooms: ReturnType<typeof liveRooms>
beforeEach(() => {
  vi.useFakeTimers({ now: at('12:00'), toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const dataDir = examples()
  store = openStore({ dataDir })
  rooms = liveRooms(store, filmsIn(join(dataDir, 'media'), store))
  for (const user of ['teacher004', 'student007'])
    store.create('campMember', {
      boardRoomUUID: '',
      code: user,
      name: '',
      remarkName: '',
      status: 'delete',
      userInfo: pointer('appUserInfo', user),
      campInfo: pointer('musicCamp', CAMP),
    })
})
afterEach(() => {
  rooms.close()
  store.close()
  vi.useRealTimers()
})

const roomOf = (owner: string): Row<'campMember'> =>
  store.all('campMember').find(({ userInfo, campInfo }) => userInfo.objectId === owner && campInfo.objectId === CAMP)!

/** Asked anew each time, as the rooms do. */
function may(phone: string, user: string, owner: string, lessonId?: string) {
  const [login] = store.find('_User', { where: { mobilePhoneNumber: phone } })
  const place = { title: '', boardRoomUUID: '', images: [], member: roomOf(owner) }
  const entry = { user, method: 'showMore', lessonId } as const
  return mayEnter(store, new Visitor(store, login, undefined), place, entry, rooms.isOpenTo)
}
/** Of half an hour. */
const group = (time: string, students: string[], given: object = {}) =>
  store.create('appointmentLesson', {
    ...lessonOf(store, { start: at(time), course: 'course0005', students }),
    teacherIdList: ['teacher001', 'teacher004'],
    ...given,
  }).objectId

// 赵老师 was a teacher of the camp, and 小晴 a pupil
const [ZHAO, NAN, QING, YU] = ['13800000013', '13800000011', '13800000014', '13800000002']

it.each([
  ['a pupil into the room of their teacher', NAN, 'student006', 'teacher001', '18:10', true],
  ['the same five minutes before', NAN, 'student006', 'teacher001', '17:55', true],
  ['the same earlier, when others have theirs', NAN, 'student006', 'teacher001', '17:54', false],
  ['the same after a lesson in which they were not', NAN, 'student006', 'teacher001', '18:31', false],
  ['a pupil into the room of another pupil', NAN, 'student006', 'student001', '18:10', false],
  ['a pupil who has left the camp', QING, 'student007', 'teacher001', '18:10', false],
  ['a teacher who has left it', ZHAO, 'teacher004', 'student001', '18:10', false],
  ['a pupil into their own room', YU, 'student001', 'student001', '12:00', true],
  ['a teacher who has left the camp into the room that was theirs', ZHAO, 'teacher004', 'teacher004', '18:10', false],
  ['the same under the id of their login, which nobody charges', YU, 'login00002', 'student001', '18:10', false],
])('by a lesson at six: %s', (_way, phone, user, owner, time, may_) => {
  group('18:00', ['student001', 'student006', 'student007'])
  vi.setSystemTime(at(time))
  expect(may(phone, user, owner)).toBe(may_)
})

it('opens no room by a lesson of another camp', () => {
  group('18:00', ['student001', 'student006'], { camp: pointer('musicCamp', 'camp000002') })
  vi.setSystemTime(at('18:10'))
  expect(may(NAN, 'student006', 'teacher001')).toBe(false)
})

it('opens the room of a teacher by no lesson that is held in that of its pupil', () => {
  const given = { teacherIdList: ['teacher001'], course: pointer('course', 'course0001') }
  const lessonId = group('18:00', ['student006'], given)
  vi.setSystemTime(at('18:10'))
  expect(may(NAN, 'student006', 'teacher001')).toBe(false)
  // an older timetable names the teacher's
  expect(may(NAN, 'student006', 'teacher001', lessonId)).toBe(true)
  const { code: channel } = roomOf('teacher001')
  const media = { microphone: true, camera: true, films: false, reaches: [] }
  const entry = { seat: 'a-seat-of-student006', channel, token: '', user: 'student006', nickName: '', media }
  expect(rooms.enter(entryIn({ ...entry, method: 'showMore', option: { lessonId } }), '')).toMatchObject({
    code: '0003',
    channel: roomOf('student006').code,
  })
})

it('lets a group run over, until those of the next one are alone with their teacher', () => {
  const lessons = [
    group('18:00', ['student001', 'student006']),
    group('18:30', ['student001', 'student005', 'pupil00001']),
  ]
  const enter = (user: string, lessonId: string, mayStay = () => true) => {
    const entry = { seat: `a-seat-of-${user}`, channel: roomOf('teacher001').code, token: '', user, nickName: '' }
    const media = { microphone: true, camera: true, films: false, reaches: [] }
    const coming = entryIn({ ...entry, media, method: 'showMore', option: { lessonId } })
    expect(rooms.enter(coming, '', '', mayStay).code).toBe('0000')
    return rooms.seat(entry.seat)!
  }
  const nan = () => may(NAN, 'student006', 'teacher001')
  vi.setSystemTime(at('18:01'))
  for (const user of ['teacher001', 'student001']) enter(user, lessons[0]!)
  const told = vi.spyOn(enter('student006', lessons[0]!, nan), 'send')
  vi.setSystemTime(at('18:50'))
  expect(nan()).toBe(true)
  vi.setSystemTime(at('18:34'))
  enter('student005', lessons[1]!)
  expect(nan()).toBe(true)
  vi.setSystemTime(at('18:36'))
  expect([nan(), may(YU, 'student001', 'teacher001')]).toEqual([false, true])
  enter('pupil00001', lessons[1]!)
  expect(told).toHaveBeenLastCalledWith({ over: true })
})

it.each([
  ['colleague', {}],
  ['colleague who says that they only look in', { role: 'vistor' }],
])('leaves a lesson of two to them, though a %s sat in the room before', (_who, way) => {
  const given = { teacherIdList: ['teacher001'], course: pointer('course', 'course0001') }
  const lessonId = group('18:00', ['student001'], given)
  const media = { microphone: true, camera: true, films: false, reaches: [] }
  const about = { channel: roomOf('student001').code, token: '', nickName: '', media }
  const enter = (user: string, option: { lessonId?: string; role?: string } = {}) => {
    const entry = { ...about, seat: `a-seat-of-${user}`, user, method: 'showRecordVideo', option } as const
    return rooms.enter(entryIn(entry), '', `login of ${user}`).code
  }
  const isThere = (user: string) => !!rooms.seat(`a-seat-of-${user}`)
  vi.setSystemTime(at('17:57'))
  expect(enter('teacher003', way)).toBe('0000')
  expect(enter('teacher002', { lessonId, role: 'vistor' })).toBe('0000')
  expect(enter('student001', { lessonId })).toBe('0000')
  // who is alone with the pupil stays until the teacher comes
  expect(isThere('teacher003')).toBe(true)
  expect(enter('teacher001', { lessonId })).toBe('0000')
  expect(['teacher003', 'teacher002', 'student001', 'teacher001'].map(isThere)).toEqual([false, true, true, true])
  expect(enter('teacher003', way)).toBe('0001')
})
