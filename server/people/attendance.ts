import { pointer } from '../../src/data/backend'
import { toDate } from '../../src/data/dates'
import { lessonEnd, lessonStart } from '../../src/data/lessons'
import type { Row, Store } from '../backend/store'

/** When somebody came into a lesson's room, and left it, in this order. */
export function visitsOf(store: Store, lessonId: string, user: string): Row<'lessonLog'>[] {
  const them = { user: pointer('appUserInfo', user), lesson: pointer('appointmentLesson', lessonId) }
  return store.all('lessonLog', { ...them, type: { $in: ['room-in', 'room-out'] } })
}

export const wasIn = (store: Store, lessonId: string, user: string) => visitsOf(store, lessonId, user).length > 0

/** Whether somebody was there while it ran. Its room opens to its teacher at any time. */
export function cameTo(store: Store, lessonId: string, user: string): boolean {
  const lesson = store.get('appointmentLesson', lessonId)
  const visits = visitsOf(store, lessonId, user)
  // the staff may have removed its row
  if (!lesson) return visits.length > 0
  const leftAt = (i: number) => (visits[i + 1] ? toDate(visits[i + 1]!.createdAt) : new Date())
  return visits.some(
    ({ type, createdAt }, i) =>
      type === 'room-in' && toDate(createdAt) <= lessonEnd(lesson) && leftAt(i) >= lessonStart(lesson),
  )
}
