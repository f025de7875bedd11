import { calledAs, type Known, nameAmong } from '@/data/names'
import { findAll, live } from '../request'
import { toCamp, toUser } from './terms'

type Somebody = { objectId: string } & Known

/** What these people are called in a camp. Of who has no nickname the name there is read. */
export async function namesIn(campId: string, people: Somebody[]): Promise<(one: Somebody) => string> {
  const nameless = people.flatMap(({ objectId, nickName }) => (nameAmong(nickName) ? [] : toUser(objectId)))
  const where = { campInfo: toCamp(campId), userInfo: { $in: nameless }, ...live }
  const members = nameless.length ? await findAll('campMember', { where, keys: ['userInfo', 'remarkName'] }) : []
  const inCamp = new Map(members.map(({ userInfo, remarkName }) => [userInfo.objectId, remarkName]))
  return (one) => calledAs({ ...one, remarkName: inCamp.get(one.objectId) })
}
