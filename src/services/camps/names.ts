import { nameOf, type NumberOf } from '@/data/camps'
import { type Known, toldApart } from '@/data/names'
import { findAll, inQuery, live } from '../request'
import { SHOWN, toCamp, toUser } from './pointers'

type Somebody = { objectId: string } & Known

/** What these people are called in a camp. */
export async function namesIn(campId: string, people: Somebody[]): Promise<(one: Somebody) => string> {
  const users = people.map(({ objectId }) => toUser(objectId))
  const where = { campInfo: toCamp(campId), userInfo: { $in: users }, ...live }
  const members = users.length ? await findAll('campMember', { where, keys: ['userInfo', 'remarkName'] }) : []
  const inCamp = new Map(members.map(({ userInfo, remarkName }) => [userInfo.objectId, remarkName]))
  return (one) => nameOf({ remarkName: inCamp.get(one.objectId), userInfo: one })
}

/**
 * By the id of somebody with one of these names: their number, where others in the camp are called the same. That holds also
 * for who has left since, since what they have paid is still listed.
 */
export async function numbersIn(campId: string, names: string[]): Promise<NumberOf> {
  const called = { $in: [...new Set(names)] }
  const where = { $or: [{ remarkName: called }, { userInfo: inQuery('appUserInfo', { nickName: called }) }] }
  const members = names.length
    ? await findAll('campMember', {
        where: { campInfo: toCamp(campId), ...where },
        keys: ['userInfo', 'remarkName', 'code'],
        include: [`userInfo[${SHOWN}]`],
        order: 'createdAt',
      })
    : []
  // whoever has come back is there twice
  const people = new Map(
    members.map((member) => {
      const { objectId } = member.userInfo
      return [objectId, { objectId, nickName: nameOf(member), code: member.code }]
    }),
  )
  return (objectId) => toldApart({ objectId }, [...people.values()])
}
