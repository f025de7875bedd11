import type { Login } from '@/data/backend'
import { nameAmong, storedName } from '@/data/names'
import type { Row } from '@/data/rows'
import { errorJSON, hidPhoneNumber } from '@/data/values'
import { dialogs, type UserInfo } from '@/phone'
import { insertUserInfo } from '@/practice'
import { useAppStore } from '@/store'
import { getCrntUserId } from '../currentUser'
import { answer, createOnce, find, get, update } from '../request'
import { switch2Chinese } from './language'

type Link = 'yueli' | 'musicCampUserInfo'
/** As read, with or without the rows behind its links. */
type ProfileRow = Omit<Row<'appUserInfo'>, Link> & { [L in Link]?: { objectId: string } }
/** The profile of the signed-in user: all its columns, with a value for each that the app shows. */
export type AppUserInfo = Omit<ProfileRow, 'createdAt' | 'updatedAt' | keyof UserInfo> & UserInfo

/** As the messenger answers it, and as the store keeps it. */
export interface WeChatUser {
  openId: string
  unionId?: string
  nickName: string
  avatarUrl: string
  gender: number | string
  city: string
  province: string
  country: string
}
export type LoginId = { objectId: string } & Pick<Login, 'mobilePhoneNumber' | 'vqUserRelated'>

/** Who has a name and a picture keeps them: the messenger may be that of somebody else in the family. */
const weChatColumns = (user: WeChatUser, known?: ProfileRow) => ({
  unionId: user.unionId,
  nickName: nameAmong(known?.nickName, user.nickName),
  avatarUrl: known?.avatarUrl || user.avatarUrl,
  city: known?.city || user.city,
  province: known?.province || user.province,
  country: known?.country || user.country,
  gender: known?.gender || String(user.gender),
})

/** What the store and the web views know of a profile. */
export function userInfoOf(row: ProfileRow): UserInfo {
  if (!row?.objectId) throw 'NO Data'
  return {
    objectId: row.objectId,
    userId: row.objectId,
    mobilePhoneNumber: row.mobilePhoneNumber,
    nickName: row.nickName || row.mobilePhoneNumber,
    avatarUrl: row.avatarUrl || '',
    unionId: row.unionId || '',
    deviceID: row.deviceID || '',
    bmob_owner_id: row.bmob_owner_id,
    role: row.role || '2',
    yueli: row.yueli ?? {},
    personInfo: row.personInfo,
  }
}

function profileOf(row: ProfileRow): AppUserInfo {
  const { ACL: _rights, createdAt: _created, updatedAt: _updated, ...columns } = row as ProfileRow & { ACL?: unknown }
  return { ...columns, ...userInfoOf(row) }
}

/** Makes the profile the signed-in user at once. Resolves when the copy that the next start reads is stored. */
function writeBackUserInfo(row: ProfileRow): Promise<void> {
  const app = useAppStore()
  app.setUserInfo(userInfoOf(row))
  if (row.yueli) app.setYueliUserInfo(row.yueli)
  switch2Chinese()
  return insertUserInfo(profileOf(row))
}

function signedIn(row: ProfileRow) {
  writeBackUserInfo(row).catch((error) => console.error('the profile is not stored:', errorJSON(error)))
  return profileOf(row)
}

/** Loads a profile and makes it the signed-in user. */
export const getAppUserInfo = async (id: string) => signedIn(await get('appUserInfo', id))

/** The signed-in profile as the backend has it now, with its accounts of the theory app and the camps. */
export async function reloadAppUserInfo() {
  const id = getCrntUserId()
  const row = await get('appUserInfo', id, ['yueli', 'musicCampUserInfo'])
  // an answer that arrives after signing out must not sign the user in again
  return getCrntUserId() === id ? signedIn(row) : profileOf(row)
}

const linkToLogin = (loginId: string, profile: { objectId: string; avatarUrl?: string }) =>
  update('_User', loginId, { vqUserRelated: [profile] })

/** Two phones may sign in for the first time at once, and an earlier try may have ended before the login knew of it. */
export async function createAppUserInfo({ objectId: loginId, mobilePhoneNumber }: LoginId) {
  const profile = { mobilePhoneNumber, bmob_owner_id: loginId }
  const { objectId } = await createOnce('appUserInfo', profile, profile)
  await linkToLogin(loginId, { objectId })
  return getAppUserInfo(objectId)
}

/** A phone can have several profiles: the one known to be the user's own goes first. */
async function findAppUserInfoByPhone(phone: string, ownId?: string) {
  const profiles = await find('appUserInfo', { where: { mobilePhoneNumber: phone } })
  return profiles.find(({ objectId }) => objectId === ownId) ?? profiles[0]
}

/** By the other account. */
const LOST = '改绑后，那个账号要用手机号登录，也打不开云琴房，直到绑回去。练习和琴房都会留着。'

/**
 * The messenger leads to one account. Where that is another phone's, people say whether it leads to this one from now on.
 * Answers whom this account is bound to, or `false`.
 */
export async function askToBind(user: WeChatUser, phone: string): Promise<WeChatUser | false> {
  const holders = await find('appUserInfo', { where: { unionId: user.unionId } })
  if (!holders.length) return user
  // somebody goes by its name and picture already
  const known = { ...user, nickName: '', avatarUrl: '' }
  const other = holders.find(({ mobilePhoneNumber }) => mobilePhoneNumber !== phone)
  if (!other) return known
  const answer = await dialogs.modal({
    title: '绑定微信',
    content: `这个微信已绑定 ${hidPhoneNumber(other.mobilePhoneNumber)}，改绑到这里？\n${LOST}`,
    confirmText: '改绑',
    cancelText: '不改绑',
  })
  return answer === 'confirm' && known
}

/**
 * Gives the login the phone's profile, a new one if there is none, with what the messenger knows of the user. The server
 * frees the messenger's identity elsewhere.
 */
export async function bindAppUserInfoForWeChat(login: LoginId, user: WeChatUser | false) {
  const { mobilePhoneNumber, vqUserRelated } = login
  const known = await findAppUserInfoByPhone(mobilePhoneNumber, vqUserRelated?.[0]?.objectId)
  const columns = { ...(user && weChatColumns(user, known)), bmob_owner_id: login.objectId }
  if (known) await update('appUserInfo', known.objectId, columns)
  const { objectId } =
    known ?? (await createOnce('appUserInfo', { ...columns, mobilePhoneNumber }, { mobilePhoneNumber }))
  await linkToLogin(login.objectId, { objectId, avatarUrl: columns.avatarUrl })
  return getAppUserInfo(objectId)
}

export async function updateAppUserInfoFromWeChat(user: WeChatUser, phone: string): Promise<true> {
  const profile = await findAppUserInfoByPhone(phone, getCrntUserId())
  if (!profile) throw '用户信息错误'
  const taken = await askToBind(user, phone)
  if (!taken) throw { code: 'cancelled' }
  const columns = weChatColumns(taken, profile)
  await update('appUserInfo', profile.objectId, columns)
  await writeBackUserInfo({ ...profile, ...columns })
  return true
}

/** Stores the user's name; then the app shows it, and its next start does. */
export const saveNickname = (name: string) =>
  answer(
    async () => {
      const nickName = storedName(name)
      const app = useAppStore()
      await update('appUserInfo', app.userInfo.objectId, { nickName })
      app.saveLocalName(nickName)
      insertUserInfo(app.userInfo).catch((error) => console.error('the name is not stored:', errorJSON(error)))
      return nickName
    },
    '0001',
    '0001',
  )
