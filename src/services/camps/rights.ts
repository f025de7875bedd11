import { type CampRole, managesAs, OFFICIAL_CAMP, roleIn } from '@/data/camps'
import type { HandedRow } from '@/data/rows'
import { useTaskStore } from '@/store'
import { me } from '../currentUser'
import { find, get, live } from '../request'
import { toCamp, toUser } from './pointers'

export type { CampRole }
type Member = HandedRow<'campMember'>

export const isFounder = ({ campInfo, userInfo }: Member) =>
  !!userInfo && campInfo?.creater?.objectId === userInfo.objectId

/** Of a membership that was read with its person and its camp. */
export const roleOf = (member: Member): CampRole =>
  roleIn({ authority: member.authority, teaches: member.userInfo?.role === '1', hasFounded: isFounder(member) })

export interface CampRights {
  /** Absent for strangers. */
  role?: CampRole
  /** As its leader or administrator. */
  manages: boolean
  leads: boolean
}
const rightsOf = (role?: CampRole): CampRights => ({
  role,
  manages: managesAs(role),
  leads: role === 'leader',
})

/**
 * What the signed-in user may do in a camp. The creator leads without a membership too. Asks nothing when the store
 * holds the membership of this camp; rejects when it can't be read.
 */
export async function getCampRights(campId: string): Promise<CampRights> {
  const { objectId } = me()
  if (!objectId || !campId) return rightsOf()
  const known = useTaskStore().campRelation
  if (known.campInfo?.objectId === campId && known.campInfo.creater && known.userInfo?.objectId === objectId)
    return rightsOf(roleOf(known))

  const where = { campInfo: toCamp(campId), userInfo: toUser(objectId), ...live }
  const [[member], camp] = await Promise.all([
    find('campMember', { where, include: ['userInfo', 'campInfo'], order: '-createdAt', limit: 1 }),
    get('musicCamp', campId),
  ])
  if (member) return rightsOf(roleOf(member))
  return rightsOf(camp.creater.objectId === objectId && me().isTeacher ? 'leader' : undefined)
}

/** The makers' service staff: teachers of the official camp with the authority "kf". */
export async function isServiceStaff(): Promise<boolean> {
  const { objectId, isTeacher } = me()
  if (!objectId || !isTeacher) return false
  const campInfo = toCamp(OFFICIAL_CAMP.objectId)
  const userInfo = toUser(objectId)
  const [member] = await find('campMember', {
    where: { campInfo, userInfo, authority: 'kf', status: 'valid' },
    limit: 1,
  })
  return !!member
}

/** What managers of a camp may do, the service staff may, too. Rejects when that can't be read. */
export const mayManage = async (campId: string) => (await getCampRights(campId)).manages || isServiceStaff()
