import type { Camp } from '@/data/backend'
import { ACTIVITY_REVIEW_CAMP } from '@/data/camps'
import { storedName } from '@/data/names'
import { dataOf, type ServiceResult, TAKEN } from '@/data/result'
import type { Row } from '@/data/rows'
import { saveNickname } from '../account'
import { me } from '../currentUser'
import {
  adding,
  answer,
  createOnce,
  find,
  findAll,
  findAndCount,
  get,
  inQuery,
  live,
  save,
  update,
  type Where,
} from '../request'
import { getBoardRoomUUID } from '../rooms'
import { ownCamps, toCamp, toUser } from './pointers'
import { isFounder, roleOf } from './rights'
import { getLessonsToHold } from './timetables'

const MEMBER = ['userInfo.musicCampUserInfo', 'campInfo'] as const
export type CampMember = Row<'campMember', (typeof MEMBER)[number]>

/** The camps that this app shows. */
const shownCamps: Where<'musicCamp'> = { ...ownCamps, ...live, objectId: { $ne: ACTIVITY_REVIEW_CAMP.objectId } }
const ofCamps = (userId: string) => ({
  userInfo: toUser(userId),
  status: 'valid' as const,
  campInfo: inQuery('musicCamp', shownCamps),
})

type CampRoleAnswer =
  { role: 'leader'; data: Row<'musicCamp'> } | { role: 'teacher' | 'student'; data: CampMember } | { role: 'none' }

/** Where a user belongs first: the camp that they have founded and lead, else one that they manage, else the first joined. */
export async function getUserCampRole(
  userId: string,
): Promise<
  ({ code: '0000'; info: string } & CampRoleAnswer) | { code: '0001' | '0002'; info: string; role?: undefined }
> {
  const found = await answer(async (): Promise<CampRoleAnswer> => {
    const where = { creater: toUser(userId), ...ownCamps, ...live }
    const [[camp], members] = await Promise.all([
      find('musicCamp', { where, order: 'createdAt', limit: 1 }),
      find('campMember', { where: ofCamps(userId), include: [...MEMBER], order: 'createdAt' }),
    ])
    if (camp && me().isTeacher) return { role: 'leader', data: camp }
    const member = members.find((one) => roleOf(one) === 'admin') ?? members[0]
    return member ? { role: member.userInfo.role === '1' ? 'teacher' : 'student', data: member } : { role: 'none' }
  })
  if (found.code === '0000') return { code: found.code, info: found.info, ...found.data }
  return { code: found.code as '0001' | '0002', info: found.info }
}

export const selectAllCampByuserId = (userId: string) =>
  answer(async () => {
    const rows = await findAll('campMember', {
      where: ofCamps(userId),
      include: ['userInfo', 'campInfo'],
      order: 'createdAt',
    })
    return rows.length ? rows : undefined
  })

const membershipOf = (userId: string, campId: string) => ({ userInfo: toUser(userId), campInfo: toCamp(campId) })

/** A user's newest membership; none is no failure. */
export async function getCampRelationByUserIdAndCampId(
  userId: string,
  campId: string,
): Promise<ServiceResult<CampMember | undefined>> {
  const where = { ...membershipOf(userId, campId), ...live }
  const found = await answer(
    () => find('campMember', { where, include: [...MEMBER], order: '-createdAt', limit: 1 }),
    '0001',
    '9999',
  )
  return found.code === '0000' ? { ...found, data: found.data[0] } : found
}

export const getCampMemberInfoByUserId = (userId: string, campId: string) =>
  answer(() =>
    find('campMember', {
      where: { ...membershipOf(userId, campId), ...live },
      include: ['userInfo', 'campInfo'],
      order: '-createdAt',
    }),
  )

/** Of these people those who are in the camp, or have founded it: their ids. */
export const getMembersAmong = (campId: string, people: { objectId: string }[]) =>
  answer(async () => {
    const campInfo = toCamp(campId)
    const userInfo = { $in: people.map(({ objectId }) => toUser(objectId)) }
    const [{ creater }, members] = await Promise.all([
      get('musicCamp', campId),
      findAll('campMember', { where: { campInfo, userInfo, ...live }, keys: ['userInfo'] }),
    ])
    return [creater.objectId, ...members.map((member) => member.userInfo.objectId)]
  })

export const getCampDetailByCampId = (campId: string) => answer(() => get('musicCamp', campId), '0001', '9999')

export const createCamp = (name: string, type: Row<'musicCamp'>['type'], draft: string) =>
  answer(() => save('musicCamp', draft, { name, type, code: '', status: 'valid', creater: toUser(me().objectId) }))

/** Joins once; an earlier membership is the answer. With `names` the name becomes the user's nickname, too. */
export function joinCampByCampNo(campNo: string | number, name = '', names = false) {
  const remarkName = storedName(name)
  const { objectId: userId } = me()
  return answer(async () => {
    const [camp] = await find('musicCamp', { where: { campNo: Number(campNo), ...shownCamps }, limit: 1 })
    if (!camp) return
    // whoever finds themselves in the camp looks no further
    if (names) dataOf(await saveNickname(remarkName))
    const membership = { ...membershipOf(userId, camp.objectId), status: 'valid' as const }
    const [earlier] = await find('campMember', { where: membership, order: 'createdAt', limit: 1 })
    if (earlier) return earlier
    const boardRoomUUID = dataOf(await getBoardRoomUUID(''))
    return createOnce('campMember', { ...membership, boardRoomUUID, name: '', remarkName }, membership)
  })
}

/** `TAKEN`: who leads the camp, or has a course or lessons to hold in it, stays. */
export async function exitRoom(memberId: string) {
  const found = await answer(
    async () => {
      const member = await get('campMember', memberId, ['campInfo'])
      const [camp, user] = [member.campInfo.objectId, member.userInfo.objectId]
      const where = { camp: toCamp(camp), teacherIdList: user, ...live }
      if (isFounder(member) || (await findAndCount('course', { where, limit: 0 })).count > 0) return true
      return dataOf(await getLessonsToHold(camp, user)).length > 0
    },
    '0001',
    '9999',
  )
  if (found.code !== '0000') return found
  if (found.data) return { code: TAKEN, info: 'a teacher of the camp' } as const
  return answer(() => update('campMember', memberId, { status: 'delete' }), '0001', '9999')
}

export const remarkCampMemberName = (memberId: string, remarkName: string) =>
  answer(() => update('campMember', memberId, { remarkName: storedName(remarkName) }), '0001', '9999')

export const addMusicTag2Camp = (campId: string, tag: string) =>
  answer(() => update('musicCamp', campId, { musicianTag: adding([tag]) }))

export const updateCampBrief = (campId: string, brief: Partial<Camp>) =>
  answer(() => update('musicCamp', campId, brief))
