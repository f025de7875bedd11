import type { TheoryUser } from '@/data/backend'
import { calledAs } from '@/data/names'
import { errorJSON } from '@/data/values'
import type { UserInfo } from '@/phone'
import { insertUserInfo } from '@/practice'
import { useAppStore } from '@/store'
import { getCrntUserId, signedInId } from '../currentUser'
import { createOnce, find, pointer, update, type ServiceResult } from '../request'
import { reloadAppUserInfo } from './profile'

const appTag = 'AI_YUELI_Vexa'

/**
 * Sees to it that the signed-in profile has its account of the theory app, found by the messenger identity or made, and
 * that the store holds it. Never rejects.
 */
export async function initYueliUserInfo(): Promise<ServiceResult> {
  const { userInfo, yueliUserInfo } = useAppStore()
  const linked = userInfo.yueli as { objectId?: string } | undefined
  if (linked?.objectId || yueliUserInfo.objectId) return done('has already get yueli user info')
  try {
    if (userInfo.unionId && (await getYueliUserByUnionId(userInfo))) return done('has already get yueli user info')
  } catch (error) {
    return { code: '0003', info: `get yueli user error ${errorJSON(error)}` }
  }
  try {
    await registerYueliUser(userInfo)
    return done('register user success')
  } catch (error) {
    return { code: '0002', info: `register user error ${errorJSON(error)}` }
  }
}

/**
 * The same after a start without a line. The profile is read first: what the phone remembers of it may be older than the
 * account. Never rejects.
 */
export async function findYueliUserAgain() {
  if (!signedInId() || useAppStore().yueliUserInfo.objectId) return
  await reloadAppUserInfo().then(initYueliUserInfo, () => {})
}

const done = (info: string): ServiceResult => ({ code: '0000', info, data: undefined })

async function getYueliUserByUnionId(profile: UserInfo) {
  const [account] = await find('userApplication', { where: { unionId: profile.unionId, appTag }, order: '-updatedAt' })
  if (!account) return false
  const appUserInfo = pointer('appUserInfo', profile.objectId)
  await update('userApplication', account.objectId, { phone: profile.mobilePhoneNumber, appUserInfo })
  await linkToProfile(profile, account)
  return true
}

async function registerYueliUser(profile: UserInfo) {
  if (!profile.objectId) throw 'get current user info error'
  const { objectId: profileId, avatarUrl, unionId, mobilePhoneNumber: phone } = profile
  const account: TheoryUser = {
    city: '',
    country: '',
    gender: '',
    province: '',
    nickName: calledAs(profile),
    avatarUrl,
    unionId,
    phone,
    appTag,
    appUserInfo: pointer('appUserInfo', profileId),
  }
  const { objectId } = await createOnce('userApplication', account, { appUserInfo: account.appUserInfo, appTag })
  await linkToProfile(profile, { ...account, objectId })
}

/** Papers are sent by way of the link: without it the account isn't known yet, and the next try goes on. */
async function linkToProfile(profile: UserInfo, account: { objectId: string }) {
  await update('appUserInfo', profile.objectId, { yueli: pointer('userApplication', account.objectId) })
  // somebody else may have signed in since
  if (getCrntUserId() !== profile.objectId) return
  useAppStore().setYueliUserInfo(account)
  // the next start may have no line to ask
  await insertUserInfo({ ...profile, yueli: account }).catch(console.error)
}
