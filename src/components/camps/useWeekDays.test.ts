import { expect, it } from 'vitest'
import { isHeld } from '@/data/lessons'
import { appointLessonByLessonData, getLessonByTeacherUserIdByDate, openSlots } from '@/services/camps'
import { person, testCamps } from '@/services/testing/testCamps'
import { openSlot } from './openSlot'
import { useWeekDays } from './useWeekDays'

const { camp } = testCamps()

it('shows a slot as booked that a pupil took before its teacher could take it back', async () => {
  const { world } = await camp('teacher')
  const [start, end] = ['2099-01-05', '2099-01-06']
  const times = ['16:00', '17:00'].map((lessonStartTime) => ({ lessonDate: start, lessonStartTime }))
  await openSlots(times.map((time) => openSlot(person(world.teacher), time)))
  const { slots, ofDay, remove } = useWeekDays(() => [start, end])
  slots.value = (await getLessonByTeacherUserIdByDate(world.teacher, { start, end })).data!
  const [first, second] = ofDay.value
  const keys = { lessonId: first!.objectId, campId: world.camp, courseId: world.course }
  await appointLessonByLessonData({ length: 30, student: person(world.pupil) }, keys)

  await remove(first!, '您确认取消?')
  await remove(second!, '您确认取消?')
  expect(ofDay.value.map((slot) => [slot.lessonStartTime, isHeld(slot)])).toEqual([['16:00', true]])
})
