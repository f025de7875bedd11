import type { Band, BandMember } from '@/data/backend'
import type { Row } from '@/data/rows'
import { me } from './currentUser'
import { orKept } from './keptCopy'
import { answer, createOnce, find, findAll, pointer, remove, update } from './request'

export type Membership = Row<'bandUserRelation', 'band.creator'>
export type BandPerson = Row<'bandUserRelation', 'member'>
type Role = BandMember['role']

const toBand = (id: string) => pointer('bandList', id)
const toUser = (id: string) => pointer('appUserInfo', id)

/** A user's memberships, the one that changed last first. */
export const getBandWithUserId = (userId: string) =>
  orKept<Membership>(
    'userBandInfo',
    () =>
      findAll('bandUserRelation', {
        where: { member: toUser(userId) },
        include: ['band.creator'],
        order: '-updatedAt',
      }),
    ({ member }) => member.objectId === userId,
  )

/** Mentors come before players, each in the order in which they joined. */
const membersOf = (bandId: string, roles: Role[], part?: { partName: string }) =>
  findAll('bandUserRelation', {
    where: { band: toBand(bandId), role: { $in: roles }, ...part },
    include: ['member'],
    order: ['role', 'createdAt'],
  })

export const getMemberListByBand = (bandId: string, roles: Role[]) =>
  orKept<BandPerson>(
    'bandUserList',
    () => membersOf(bandId, roles),
    ({ band }) => band.objectId === bandId,
  )

export const getMemberListByPartAndBand = (partName: string, bandId: string, roles: Role[]) =>
  orKept<BandPerson>(`bandUserList${bandId}${partName}${JSON.stringify(roles)}`, () =>
    membersOf(bandId, roles, { partName }),
  )

export const getBandWithBandId = async (objectId: string) => ({
  results: await find('bandList', { where: { objectId }, include: ['creator'] }),
})

/** The user's own. Another try after a lost answer finds the band that is there. */
export function createBandWithPara(band: Omit<Band, 'creator'>) {
  const row = { creator: toUser(me().objectId), ...band }
  return createOnce('bandList', row, row)
}

export function bandMemberByBandIdUserIdPartNamRole(bandId: string, userId: string, partName: string, role: Role) {
  const row = { band: toBand(bandId), member: toUser(userId), partName, role }
  return createOnce('bandUserRelation', row, row)
}

export const updateBandWithPara = (fields: Partial<Omit<Band, 'creator'>>, bandId: string) =>
  update('bandList', bandId, fields)

/** One that is gone already is no failure. */
export const removeMemberByobjectId = (membershipId: string) =>
  remove('bandUserRelation', membershipId).catch((refusal) => {
    if (refusal.code !== 101) throw refusal
  })

/** The band's own name for a player. */
export const nameMember = (membershipId: string, studentNickName: string) =>
  answer('0001', '9999', () => update('bandUserRelation', membershipId, { studentNickName }))
