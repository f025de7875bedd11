import type { UserInfo } from '@/phone'
import { selectUserInfo } from '@/practice'
import { useAppStore } from '@/store'
import { loginSuccessOnceProc } from '../account'

/** The profile of whoever was signed in when the app was last used. */
export async function cachedUser(): Promise<UserInfo | undefined> {
  const [user] = await selectUserInfo()
  return user?.userId && user.userId !== 'undefined' ? user : undefined
}

/** Signs the user of the last time in again; answers whether there was one. */
export async function restoreUser(): Promise<boolean> {
  const user = await cachedUser()
  if (!user) return false
  const { objectId, userId, mobilePhoneNumber, nickName, avatarUrl, unionId, deviceID, bmob_owner_id, role } = user
  useAppStore().setUserInfo({
    ...{ objectId, userId, mobilePhoneNumber, nickName, avatarUrl },
    ...{ unionId, deviceID, bmob_owner_id, role, personInfo: user.personInfo },
  })
  await loginSuccessOnceProc()
  return true
}
