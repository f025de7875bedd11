import type { Person } from '../../src/data/backend'
import { ACTIVITY_REVIEW_CAMP, nameOf, OFFICIAL_CAMP } from '../../src/data/camps'
import type { Store } from '../backend/store'
import { PUPILS } from './accounts'
import { rowId } from './ids'

const OFFICIAL = ['teacher002', 'teacher001', 'student001', 'manager001', 'service001', 'teacher003', 'student005']

/** Who belongs to which camp, in the order of their rows; the first has made it. */
export const MEMBERS: Record<string, string[]> = {
  [OFFICIAL_CAMP.objectId]: [...OFFICIAL, 'student006', ...PUPILS.map(({ id }) => id)],
  camp000002: ['teacher003', 'student005'],
  [ACTIVITY_REVIEW_CAMP.objectId]: ['teacher001'],
  camp000004: ['teacher003'],
}

const ROWS = Object.entries(MEMBERS).flatMap(([camp, people]) => people.map((person) => camp + person))

export const memberId = (person: string, camp = OFFICIAL_CAMP.objectId) =>
  rowId('member', ROWS.indexOf(camp + person) + 1)

/** An entry of the lists of people in courses and lessons. */
export function personIn(store: Store, objectId: string, camp?: string): Person {
  const profile = store.get('appUserInfo', objectId)
  const member = memberId(objectId, camp)
  const nickName = nameOf({ ...store.get('campMember', member), userInfo: profile })
  return { objectId, nickName, avatarUrl: profile?.avatarUrl ?? '', memberId: member }
}
