import { afterEach, expect, it } from 'vitest'
import { openSlot } from '@/components/camps/openSlot'
import { momentOf, setAhead } from '@/data/clock'
import { formatDate } from '@/data/dates'
import { weekOf } from '@/data/lessons'
import { createLesson, openSlots } from '@/services/camps'
import { toUser } from '@/services/camps/pointers'
import { create, findAll, get } from '@/services/request'
import { person, testCamps } from '@/services/testing/testCamps'
import { useOpenWeek } from './useOpenWeek'

const { camp } = testCamps()
afterEach(() => setAhead(0))
const week = weekOf(formatDate(new Date()))
const nextWeek = weekOf(week[0]!, 'next')

/** On a day of this week, 1 is Monday; the teacher has opened nothing yet. */
async function openedOn(weekDay: number, time: string) {
  const { world } = await camp('teacher')
  const objectId = (await create('musicCampUserInfo', { appUserInfo: toUser(world.teacher), lastOpenDate: '' }))
    .objectId
  setAhead(momentOf(`${week[weekDay - 1]} ${time}`).getTime() - Date.now())
  const page = useOpenWeek(() => {})
  await page.begin({ objectId: 'member', userInfo: { objectId: world.teacher } })
  const slots = () => findAll('appointmentLesson', { where: { teacherIdList: world.teacher } })
  return { page, slots, profile: () => get('musicCampUserInfo', objectId) }
}

it.each([
  [6, '20:00', week],
  [7, '08:00', week],
  [7, '20:00', nextWeek],
] as const)('begins on day %i at %s with the week in which a time can still be booked', async (day, time, expected) => {
  const { page } = await openedOn(day, time)
  expect(page.week.value).toEqual(expected)
})

it('opens no time that has passed, and keeps the template whole', async () => {
  const { page, slots, profile } = await openedOn(3, '12:00')
  const list = ['10:00', '16:00'].map((lessonStartTime) => ({ lessonStartTime, volume: 1 }))
  const template = [1, 2, 3, 4].map((weekDay) => ({ weekDay, list }))
  expect(await page.publish(template.slice(0, 2))).toBe(false)
  expect(await slots()).toEqual([])
  expect(await page.publish(template)).toBe(true)
  const opened = (await slots()).map(({ lessonDate, lessonStartTime }) => `${lessonDate} ${lessonStartTime}`)
  expect(opened.sort()).toEqual([`${week[2]} 16:00`, `${week[3]} 10:00`, `${week[3]} 16:00`])
  expect((await profile()).lastWeekSchedule).toEqual(template)
})

it('offers the template to a teacher whose week has a lesson, but no slot to book', async () => {
  const { world } = await camp('teacher')
  const [monday, tuesday] = weekOf(formatDate(new Date()), 'next') as [string, string]
  const page = useOpenWeek(() => {})
  await page.begin({ objectId: 'member', userInfo: { objectId: world.teacher } })
  const slot = openSlot(person(world.teacher), { lessonDate: monday, lessonStartTime: '16:00' })
  const pupils = { studentIdList: [world.pupil], studentInfoList: [person(world.pupil)], memberCount: 1 }
  await createLesson(world.name, { ...slot, ...pupils, lessonType: 'many' })
  await page.choose(monday)
  expect(page.state.value).toBe('no-data')
  await openSlots([{ ...slot, lessonDate: tuesday }])
  await page.choose(monday)
  expect(page.state.value).toBe('load-success')
})
