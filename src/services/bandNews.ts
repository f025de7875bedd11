// Every start asks this, so it lies apart from all else about bands.
import { find, pointer, update } from './request'

/** Whether they play in a band and were told, when they joined, that it sees no scores. */
export async function isUntoldPlayer(userId: string) {
  const where = { member: pointer('appUserInfo', userId), role: '2' } as const
  const [place] = await find('bandUserRelation', { where, include: ['member[knowsBandSees]'], limit: 1 })
  return !!place && !place.member.knowsBandSees
}
export const noteTold = (userId: string) => update('appUserInfo', userId, { knowsBandSees: 'days' })
