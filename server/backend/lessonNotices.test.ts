import { expect, it } from 'vitest'
import { pointer } from '../../src/data/backend'
import { testServer } from '../testServer'

const { store, phoneOf } = await testServer()
const [camp, course] = [pointer('musicCamp', 'cb46765657'), pointer('course', 'course0005')]
const person = (objectId: string) => ({ objectId, nickName: objectId, avatarUrl: '' })

/** An ensemble's lessons, as managers put a series into the timetable. */
const creations = (draft: string, days: string[], teachers: string[], students: string[]) =>
  days.map((lessonDate, i) => ({
    method: 'POST',
    path: '/1/classes/appointmentLesson',
    body: {
      lessonDate,
      lessonStartTime: '16:00',
      length: 45,
      lessonType: 'many',
      camp,
      course,
      teacherIdList: teachers,
      teacherInfoList: teachers.map(person),
      volume: teachers.length,
      studentIdList: students,
      studentInfoList: students.map(person),
      memberCount: students.length,
      draft: `${draft} ${i}`,
    },
  }))

it('who is put into new lessons by somebody else finds one notice of the whole series, however often it is sent', async () => {
  const leader = await phoneOf('13800000003')
  const known = new Set(store.all('musicTaskAnswer').map(({ objectId }) => objectId))
  const days = ['2020-01-05', '2099-03-04', '2099-03-05', '2099-03-11']
  const series = creations('series', days, ['teacher001', 'teacher002'], ['student001', 'student005'])
  for (const requests of [series.slice(0, 3), series.slice(0, 3), series.slice(3)])
    for (const answer of await leader('POST', '/tolvProxy/batch', { requests }))
      expect(answer).toHaveProperty('success')
  // nobody is in an open hour yet
  await leader('POST', '/tolvProxy/batch', { requests: creations('open', ['2099-03-12'], ['teacher001'], []) })

  const { courseName } = store.get('course', course.objectId)!
  const text = `${courseName}给您排了课：\n03-04 周三 16:00\n03-05 周四 16:00\n03-11 周三 16:00`
  const told = store.all('musicTaskAnswer', { forCamp: camp }).filter(({ objectId }) => !known.has(objectId))
  expect(told.map((notice) => [notice.forUser!.objectId, notice.text]).sort()).toEqual(
    ['student001', 'student005', 'teacher001'].map((id) => [id, text]),
  )
})

it('gives a notice an id that nobody works out from whom it tells of what', async () => {
  const leader = await phoneOf('13800000003')
  const ids = []
  for (const draft of ['one', 'same']) {
    await leader('POST', '/tolvProxy/batch', {
      requests: creations(draft, ['2099-05-04'], ['teacher002'], ['student006']),
    })
    const { objectId } = store.all('musicTaskAnswer', { forUser: pointer('appUserInfo', 'student006') }).at(-1)!
    ids.push(objectId)
    store.remove('musicTaskAnswer', objectId)
  }
  expect(ids[0]).not.toBe(ids[1])
})
