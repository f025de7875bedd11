import type { Band, BandMember } from '@/data/backend'
import { storedName } from '@/data/names'
import type { Row } from '@/data/rows'
import { SHOWN, toUser } from './camps/pointers'
import { me } from './currentUser'
import { orKept } from './keptCopy'
import { adding, answer, createOnce, find, findAll, pointer, remove, save, update } from './request'

export type Membership = Row<'bandUserRelation', 'band.creator'>
export type BandPerson = Row<'bandUserRelation', `member[${typeof SHOWN}]`>
type Role = BandMember['role']

const toBand = (id: string) => pointer('bandList', id)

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
    include: [`member[${SHOWN}]`],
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

/** The user's own. */
export const createBandWithPara = (band: Omit<Band, 'creator' | 'draft'>, draft: string) =>
  save('bandList', draft, { creator: toUser(me().objectId), ...band })

export function bandMemberByBandIdUserIdPartNamRole(bandId: string, userId: string, partName: string, role: Role) {
  const row = { band: toBand(bandId), member: toUser(userId), partName, role }
  return createOnce('bandUserRelation', row, row)
}

/** Parts are added to those that another phone may have added meanwhile; none is ever taken away. */
export const updateBandWithPara = ({ partList, ...fields }: Partial<Omit<Band, 'creator'>>, bandId: string) =>
  update('bandList', bandId, { ...fields, ...(partList && { partList: adding(partList) }) })

/** One of the user's own whose founding broke off before they became its member: no page shows it. */
async function halfFounded() {
  const own = toUser(me().objectId)
  const [bands, memberships] = await Promise.all([
    find('bandList', { where: { creator: own } }),
    find('bandUserRelation', { where: { member: own, role: '0' } }),
  ])
  return bands.find(({ objectId }) => !memberships.some(({ band }) => band.objectId === objectId))
}

/** With the membership by which its founder finds it, and which is of no part. */
export const foundBand = (band: Parameters<typeof createBandWithPara>[0], draft: string) =>
  answer(async () => {
    const begun = await halfFounded()
    if (begun) await update('bandList', begun.objectId, band)
    const { objectId } = begun ?? (await createBandWithPara(band, draft))
    return bandMemberByBandIdUserIdPartNamRole(objectId, me().objectId, ' ', '0')
  })

export const changeBand = (fields: { bandName?: string; partList: string[] }, bandId: string) =>
  answer(() => updateBandWithPara(fields, bandId))

export const removeMemberByobjectId = (membershipId: string) => remove('bandUserRelation', membershipId)

/** After a failure some of them are gone. */
export const removeMembers = (membershipIds: string[]) =>
  answer(async () => {
    for (const id of membershipIds) await removeMemberByobjectId(id)
    return membershipIds.length
  })

/** The band's own name for a player. */
export const nameMember = (membershipId: string, name: string) =>
  answer(() => update('bandUserRelation', membershipId, { studentNickName: storedName(name) }), '0001', '9999')
