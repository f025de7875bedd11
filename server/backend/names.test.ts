import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pointer, type Person } from '../../src/data/backend'
import { openStore, type Store } from './store'
import type { AllTables } from './tables'

let dataDir: string
let store: Store
beforeEach(() => {
  dataDir = mkdtempSync(join(tmpdir(), 'names-'))
  store = openStore({ dataDir })
})
afterEach(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

const make = <T extends 'appUserInfo' | 'campMember' | 'course' | 'appointmentLesson'>(table: T, columns: object) =>
  store.create(table, columns as AllTables[T]).objectId

/** Two camps, in both of which somebody teaches; only the first has a name of its own for them. */
function world() {
  const teacher = make('appUserInfo', { nickName: '王芳' })
  const entry: Person = { objectId: teacher, nickName: '王芳', avatarUrl: '' }
  const people = { teacherIdList: [teacher], teacherInfoList: [entry] }
  const rows = ['one', 'two'].map((id) => {
    const camp = pointer('musicCamp', id)
    const member = make('campMember', { userInfo: pointer('appUserInfo', teacher), campInfo: camp, remarkName: '' })
    return { camp, member, course: make('course', { ...people, camp }) }
  })
  const lesson = make('appointmentLesson', people)
  return { teacher, entry, first: rows[0]!, second: rows[1]!, lesson }
}
const nameIn = (table: 'course' | 'appointmentLesson', id: string) =>
  store.get(table, id)!.teacherInfoList.map(({ nickName }) => nickName)

it('gives a renamed teacher the new name in the courses and lessons of each camp', () => {
  const { teacher, first, second, lesson } = world()
  store.update('campMember', first.member, { remarkName: '王老师' })
  expect([nameIn('course', first.course), nameIn('course', second.course)]).toEqual([['王老师'], ['王芳']])
  // an open hour belongs to no camp until it is booked
  expect(nameIn('appointmentLesson', lesson)).toEqual(['王芳'])
  store.update('appointmentLesson', lesson, { camp: first.camp })
  expect(nameIn('appointmentLesson', lesson)).toEqual(['王老师'])
  store.update('appUserInfo', teacher, { nickName: '芳芳' })
  expect([nameIn('course', first.course), nameIn('course', second.course)]).toEqual([['王老师'], ['芳芳']])
})

it('leaves a row the time of its last change when only a name in it is new', () => {
  const { first } = world()
  const { updatedAt } = store.get('course', first.course)!
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] })
  store.update('campMember', first.member, { remarkName: '王老师' })
  vi.useRealTimers()
  expect(store.get('course', first.course)).toMatchObject({ updatedAt, teacherInfoList: [{ nickName: '王老师' }] })
})

it('calls who has come back into a camp by their name of today', () => {
  const { teacher, first } = world()
  store.update('campMember', first.member, { remarkName: '小王', status: 'delete' })
  make('campMember', { userInfo: pointer('appUserInfo', teacher), campInfo: first.camp, remarkName: '王老师' })
  expect(nameIn('course', first.course)).toEqual(['王老师'])
})

it('knows somebody who was renamed since a page has read the list', () => {
  const { entry, first } = world()
  store.update('campMember', first.member, { remarkName: '王老师' })
  store.update('course', first.course, { teacherInfoList: { __op: 'AddUnique', objects: [entry] } })
  expect(nameIn('course', first.course)).toEqual(['王老师'])
  store.update('course', first.course, { teacherInfoList: { __op: 'Remove', objects: [entry] } })
  expect(nameIn('course', first.course)).toEqual([])
})
