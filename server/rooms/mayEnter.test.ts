import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { pointer } from '../../src/data/backend'
import { openStore, type Store } from '../backend/store'
import { readSettings } from '../ground/settings'
import { Visitor } from '../rights/visitor'
import { dayAt } from '../seed/days'
import { lessonOf } from '../seed/lessons'
import { seed } from '../seed/seed'
import { mayEnter } from './mayEnter'

const CAMP = 'cb46765657'
const dataDir = mkdtempSync(join(tmpdir(), 'rooms-'))
let store: Store
beforeAll(async () => {
  const settings = readSettings({ DATA_DIR: dataDir })
  store = openStore(settings)
  await seed(store, settings)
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
afterAll(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

// 赵老师 was a teacher of the camp, and 小晴 a pupil
const [ZHAO, NAN, QING, YU] = ['13800000013', '13800000011', '13800000014', '13800000002']

it.each([
  ['a pupil into the room of their teacher', NAN, 'student006', 'teacher001', 0, true],
  ['the same long after the lesson', NAN, 'student006', 'teacher001', -30, false],
  ['a pupil into the room of another pupil', NAN, 'student006', 'student001', 0, false],
  ['a pupil who has left the camp', QING, 'student007', 'teacher001', 0, false],
  ['a teacher who has left it', ZHAO, 'teacher004', 'student001', 0, false],
  ['a pupil into their own room', YU, 'student001', 'student001', 0, true],
  ['a teacher who has left the camp into the room that was theirs', ZHAO, 'teacher004', 'teacher004', 0, false],
  ['the same under the id of their login, which nobody charges', YU, 'login00002', 'student001', 0, false],
])('by a lesson: %s', (_way, phone, user, owner, days, may) => {
  const plan = {
    start: dayAt(days, '12:00'),
    course: 'course0005',
    students: ['student001', 'student006', 'student007'],
  }
  const teacherIdList = ['teacher001', 'teacher004']
  const { objectId: lessonId } = store.create('appointmentLesson', { ...lessonOf(store, plan), teacherIdList })
  const member = store
    .all('campMember')
    .find(({ userInfo, campInfo }) => userInfo.objectId === owner && campInfo.objectId === CAMP)!
  const [login] = store.find('_User', { where: { mobilePhoneNumber: phone } })
  const entry = { user, method: 'show', option: { lessonId } } as const
  const place = { title: '', boardRoomUUID: '', images: [], member }
  expect(mayEnter(store, new Visitor(store, login, undefined), place, entry)).toBe(may)
})
