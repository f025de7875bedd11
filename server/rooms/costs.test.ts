import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { pointer, type Pointer } from '../../src/data/backend'
import { OFFICIAL_CAMP } from '../../src/data/camps'
import { formatDate, formatTime } from '../../src/data/dates'
import { columnsOf } from '../backend/entries'
import { dayAt } from '../seed/days'
import { testServer } from '../testServer'

const { store, phoneOf, joinCamp } = await testServer()
const toUser = (id: string) => pointer('appUserInfo', id)
const [camp, course] = [pointer('musicCamp', OFFICIAL_CAMP.objectId), pointer('course', 'course0001')]
const PHONES = { teacher001: '13800000001', student001: '13800000002', leader: '13800000003' }
const ROOM = '3025259003'

/** As its page does: whatever goes wrong on the way is sent again. */
async function enter(phone: string, user: string, lessonId: string, channel = ROOM, reaches: string[] = []) {
  const ask = await phoneOf(phone)
  const { token } = await ask('POST', '/agoraServer/getRtcTokenByUId', { channel, uid: '1' })
  const media = { microphone: true, camera: true, films: false, reaches }
  const about = { method: 'showRecordVideo', channel, token, user, nickName: '', option: { lessonId } }
  const entry = { seat: `seat-of-${user}-${lessonId}`, media, ...about }
  const [first, again] = await Promise.all([1, 2].map(() => ask('POST', '/rooms/enter', entry)))
  expect([first.code, again.code]).toEqual(['0000', '0000'])
  onTestFinished(() => ask('POST', '/rooms/leave', { seat: entry.seat }))
  return [first.id as string]
}

/** 周团长 gives somebody a lesson with 林老师 that begins now. */
async function give(student: string): Promise<string> {
  const leader = await phoneOf(PHONES.leader)
  const person = (objectId: string) => ({ objectId, nickName: '', avatarUrl: '' })
  const made = await leader('POST', 'appointmentLesson', {
    lessonDate: formatDate(new Date()),
    lessonStartTime: formatTime(new Date()).slice(0, 5),
    length: 30,
    volume: 1,
    memberCount: 1,
    lessonType: 'single',
    teacherIdList: ['teacher001'],
    teacherInfoList: [person('teacher001')],
    studentIdList: [student],
    studentInfoList: [person(student)],
    camp,
    course,
  })
  return made.objectId
}
// nobody has another one now
beforeEach(() => {
  for (const { objectId } of store.all('appointmentLesson', { lessonDate: formatDate(new Date()) }))
    store.remove('appointmentLesson', objectId)
})
const recordOf = (lesson: string) => store.all('lessonRecord', { lesson: pointer('appointmentLesson', lesson) })[0]!
const leftOf = (student: string) =>
  store.all('selectedCourse', { student: toUser(student), course })[0]!.lessonBalanceTime

it('a lesson costs its pupil one, however often their phones send the same', async () => {
  const before = leftOf('student001')
  const lesson = await give('student001')
  const there = await enter(PHONES.teacher001, 'teacher001', lesson)
  expect(recordOf(lesson).isTaught).toBe(false)
  await enter(PHONES.student001, 'student001', lesson, ROOM, there)
  expect(leftOf('student001')).toBe(before - 1)
  expect(recordOf(lesson).isTaught).toBe(true)
})

it('the makers give each login one trial lesson, whatever profile it makes for itself', async () => {
  const phone = '13711000009'
  const account = { mobilePhoneNumber: phone, username: phone, password: 'secret-1', smsCode: '123456' }
  const { objectId: login } = await (await phoneOf())('POST', '/1/users', account)
  const ask = await phoneOf(phone)

  /** Makes a profile, asks for a trial lesson, and has one. */
  async function begin(): Promise<number> {
    const profile = { mobilePhoneNumber: phone, bmob_owner_id: login, nickName: '新来的' }
    const { objectId: id } = await ask('POST', 'appUserInfo', profile)
    await ask('PUT', `_User/${login}`, { vqUserRelated: [{ objectId: id }] })
    await ask('POST', 'auditionClass', { appUserInfo: toUser(id), courseName: '零基础' })
    const member: Pointer<'campMember'> = pointer('campMember', (await joinCamp(ask, id, camp.objectId)).objectId)
    const chosen = { student: toUser(id), studentMember: member, course, lessonBalanceTime: 0 }
    await ask('POST', 'selectedCourse', chosen)
    const [lesson, { code }] = [await give(id), store.get('campMember', member.objectId)!]
    await enter(phone, id, lesson, code, await enter(PHONES.teacher001, 'teacher001', lesson, code))
    return leftOf(id)
  }
  expect([await begin(), await begin()]).toEqual([0, -1])
})

it.each([
  ['teacher001', 'student001'],
  ['student001', 'teacher001'],
] as const)('of a lesson to which %s never came only %s speaks', async (absent, present) => {
  const lesson = await give('student001')
  await enter(PHONES[present], present, lesson)
  const { objectId } = recordOf(lesson)
  const [teacher, pupil] = await Promise.all([phoneOf(PHONES.teacher001), phoneOf(PHONES.student001)])
  const said = { comment: '很好', message: '', tagList: [] }
  const rating = { record: pointer('lessonRecord', objectId), studentId: 'student001', score: 5 }
  const answers = {
    teacher001: await teacher('PUT', `lessonRecord/${objectId}`, { commentByTeacher: said, scoreByTeacher: 5 }),
    student001: await pupil('POST', 'lessonRating', rating),
  }
  const score = await teacher('PUT', `lessonRecord/${objectId}`, { scoreByTeacher: 4 })
  expect('code' in score).toBe(absent === 'teacher001')
  expect(answers[absent]).toMatchObject({ code: 119 })
  expect(answers[present]).not.toHaveProperty('code')
})

it.each([-1, 1])('of a lesson %i days from now its teacher says nothing by a look into the room', async (days) => {
  const now = store.get('appointmentLesson', await give('student001'))!
  const lessonDate = formatDate(dayAt(days))
  const { objectId: lesson } = store.create('appointmentLesson', { ...columnsOf(now), lessonDate })
  const people = { teacher: toUser('teacher001'), studentIdList: ['student001'], studentInfoList: [] }
  const record = { lesson: pointer('appointmentLesson', lesson), course, ...people, isTaught: false }
  const { objectId } = store.create('lessonRecord', record)
  await enter(PHONES.teacher001, 'teacher001', lesson)
  const teacher = await phoneOf(PHONES.teacher001)
  expect(await teacher('PUT', `lessonRecord/${objectId}`, { scoreByTeacher: 5 })).toMatchObject({ code: 119 })
})
