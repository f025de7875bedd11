import { expect, it, vi } from 'vitest'
import { pointer } from '../../src/data/backend'
import { OFFICIAL_CAMP } from '../../src/data/camps'
import type { Row } from '../backend/store'
import { dayAt } from '../seed/days'
import { lessonOf } from '../seed/lessons'
import { testServer } from '../testServer'
import { Visitor } from './visitor'

const { server, store, signIn } = await testServer()

const nameToMessenger = async (openId: string): Promise<string> =>
  (await server.inject({ method: 'POST', url: '/messenger/signIn', payload: { openId } })).json().token

const YU = { phone: '13800000002', openId: 'open-yu-0002' }
const profile = '/1/classes/appUserInfo/student001'

it.each<[string, () => Promise<Record<string, string>>, number]>([
  ['the token of a login', async () => ({ 'x-bmob-session-token': await signIn(YU.phone) }), 200],
  ['that of the messenger', async () => ({ 'x-bmob-session-token': await nameToMessenger(YU.openId) }), 200],
  ['the cookie of a web page', async () => ({ cookie: `web-login=${await nameToMessenger(YU.openId)}` }), 200],
  [
    'an app without a login, beside that cookie',
    async () => ({ 'x-bmob-session-token': '', cookie: `web-login=${await nameToMessenger(YU.openId)}` }),
    400,
  ],
  ['a name that anybody may know', async () => ({ cookie: `web-login=${YU.openId}` }), 400],
])('knows people by %s', async (_what, proof, status) => {
  expect((await server.inject({ url: profile, headers: await proof() })).statusCode).toBe(status)
})

it('forgets a token when its phone signs out', async () => {
  const headers = { 'x-bmob-session-token': await signIn(YU.phone) }
  await server.inject({ method: 'POST', url: '/1/logout', headers })
  expect((await server.inject({ url: profile, headers })).json()).toMatchObject({ code: 119 })
})

it('binds somebody of the messenger only to who proves to be both', async () => {
  const bind = async (headers: Record<string, string>) => {
    const payload = { unionId: 'union-new-009' }
    return (await server.inject({ method: 'PUT', url: profile, payload, headers })).statusCode
  }
  const login = { 'x-bmob-session-token': await signIn(YU.phone) }
  expect(await bind(login)).toBe(400)
  expect(await bind({ ...login, 'x-messenger-token': await nameToMessenger('open-new-009') })).toBe(200)
})

it('has nobody lead the camp that they founded once they are no teacher any more', () => {
  const { objectId: camp, creater } = store.all('musicCamp').find(({ objectId }) => objectId === 'camp000002')!
  const login = store.all('_User').find(({ vqUserRelated }) => [vqUserRelated].flat()[0]?.objectId === creater.objectId)
  const rank = () => new Visitor(store, login, undefined).rankIn(camp)
  expect(rank()).toBe('leader')
  store.update('appUserInfo', creater.objectId, { role: '2' })
  expect(rank()).toBe('member')
  store.update('appUserInfo', creater.objectId, { role: '1' })
})

it('has whom somebody taught among their pupils for a month, and not for good', () => {
  const [login] = store.find('_User', { where: { mobilePhoneNumber: '13800000001' } })
  const isPupil = (daysAgo: number) => {
    const plan = { start: dayAt(-daysAgo, '12:00'), course: 'course0001', students: ['student007'] }
    const { objectId, camp } = store.create('appointmentLesson', lessonOf(store, plan))
    const pupils = new Visitor(store, login, undefined).pupilsIn(camp!.objectId)
    store.remove('appointmentLesson', objectId)
    return pupils.has('student007')
  }
  expect([20, 40].map(isPupil)).toEqual([true, false])
})

it('has whom somebody teaches in one camp among their pupils there alone', () => {
  const [login] = store.find('_User', { where: { mobilePhoneNumber: '13800000009' } })
  const arePupils = (id: string) =>
    ['camp000002', OFFICIAL_CAMP.objectId].map((camp) => new Visitor(store, login, undefined).pupilsIn(camp).has(id))
  const plan = { start: dayAt(-1), teacher: 'teacher003', course: 'course0009', students: ['student007'] }
  const { objectId } = store.create('appointmentLesson', lessonOf(store, plan))
  // by a lesson, and by a course that she has chosen
  store.create('selectedCourse', {
    student: pointer('appUserInfo', 'student006'),
    studentMember: pointer('campMember', 'x'),
    course: pointer('course', 'course0009'),
    lessonBalanceTime: 0,
  })
  expect(['student007', 'student006'].map(arePupils)).toEqual([
    [true, false],
    [true, false],
  ])
  store.remove('appointmentLesson', objectId)
})

it('takes a pupil for no teacher whose messenger is that of one', () => {
  const camp = pointer('musicCamp', 'camp000002')
  const member = { userInfo: pointer('appUserInfo', 'student007'), campInfo: camp, status: 'valid', code: 'x' }
  const { objectId } = store.create('campMember', member as Row<'campMember'>)
  const [login] = store.find('_User', { where: { mobilePhoneNumber: '13800000014' } })
  const visitor = new Visitor(store, login, { openId: 'open-lin-001', unionId: 'union-lin-001' })
  expect([visitor.isTeacher('teacher001'), visitor.rankIn(camp.objectId)]).toEqual([true, 'member'])
  store.remove('campMember', objectId)
})

it('asks for one profile of a login, however many it names: each request waits for that', () => {
  const login = store.all('_User')[0]!
  const get = vi.spyOn(store, 'get')
  new Visitor(store, { ...login, vqUserRelated: Array.from({ length: 1000 }, () => ({ objectId: 'x' })) }, undefined)
  expect(get).toHaveBeenCalledOnce()
  get.mockRestore()
})

it('signs the phones of a messenger out once it leads to somebody else, but keeps their theory papers', async () => {
  const paper = store.create('yueliRecord', { unionId: 'union-lin-001', questionList: '[]' })
  const teacher = await nameToMessenger('open-lin-001')
  const read = async () => {
    const headers = { 'x-bmob-session-token': teacher }
    const rows = ['teacher001', 'student001'].map((id) =>
      server.inject({ url: `/1/classes/appUserInfo/${id}`, headers }),
    )
    return (await Promise.all(rows)).map((answer) => 'mobilePhoneNumber' in answer.json())
  }
  expect(await read()).toEqual([true, false])
  const headers = {
    'x-bmob-session-token': await signIn(YU.phone),
    'x-messenger-token': await nameToMessenger('open-lin-001'),
  }
  const bound = await server.inject({ method: 'PUT', url: profile, payload: { unionId: 'union-lin-001' }, headers })
  expect(bound.statusCode).toBe(200)
  expect(await read()).toEqual([false, false])
  const { yueli } = store.get('appUserInfo', 'teacher001')!
  expect(store.get('yueliRecord', paper.objectId)!.unionId).toBe(yueli!.objectId)
})
