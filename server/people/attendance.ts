import { pointer } from '../../src/data/backend'
import type { Row, Store } from '../backend/store'

/** When somebody came into a lesson's room, and left it, in this order. */
export function visitsOf(store: Store, lessonId: string, user: string): Row<'lessonLog'>[] {
  const them = { user: pointer('appUserInfo', user), lesson: pointer('appointmentLesson', lessonId) }
  return store.all('lessonLog', { ...them, type: { $in: ['room-in', 'room-out'] } })
}

export const wasIn = (store: Store, lessonId: string, user: string) => visitsOf(store, lessonId, user).length > 0
