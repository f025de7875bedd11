import { expect, it } from 'vitest'
import { openSlot } from '@/components/camps/openSlot'
import { formatDate } from '@/data/dates'
import { weekOf } from '@/data/lessons'
import { createLesson, openSlots } from '@/services/camps'
import { person, testCamps } from '@/services/testCamps'
import { useOpenWeek } from './useOpenWeek'

const { camp } = testCamps()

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
