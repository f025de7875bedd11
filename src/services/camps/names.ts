import { nameOf } from '@/data/camps'
import type { Known } from '@/data/names'
import { findAll, live } from '../request'
import { toCamp, toUser } from './terms'

type Somebody = { objectId: string } & Known

/** What these people are called in a camp. */
export async function namesIn(campId: string, people: Somebody[]): Promise<(one: Somebody) => string> {
  const users = people.map(({ objectId }) => toUser(objectId))
  const where = { campInfo: toCamp(campId), userInfo: { $in: users }, ...live }
  const members = users.length ? await findAll('campMember', { where, keys: ['userInfo', 'remarkName'] }) : []
  const inCamp = new Map(members.map(({ userInfo, remarkName }) => [userInfo.objectId, remarkName]))
  return (one) => nameOf({ remarkName: inCamp.get(one.objectId), userInfo: one })
}
