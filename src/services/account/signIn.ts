import { storage } from '@/phone'
import { restoreDestroyedUser } from './cancel'
import { logIn } from './login'
import { createAppUserInfo, getAppUserInfo, type AppUserInfo } from './profile'

/**
 * By SMS code or by password. The code also brings a cancelled account back, which `loginType` tells; the password finds
 * it cancelled and changes nothing.
 */
export async function tolvUserLogin(
  phone: string,
  smsCode: string | false,
  password: string | false,
): Promise<(AppUserInfo & { loginType?: 'destory' }) | 'userDestroy'> {
  if (!phone) throw 'mobilePhoneNumber is null'
  if (!smsCode && !password) throw 'neither SMS code nor password'
  const login = await logIn(
    smsCode ? { mobilePhoneNumber: phone, smsCode } : { username: phone, password: password as string },
  )
  const profileId = login.vqUserRelated?.[0]?.objectId
  if (!login.isDestroy) return profileId ? getAppUserInfo(profileId) : createAppUserInfo(login)
  if (!smsCode) {
    storage.remove('SESSION_TOKEN')
    return 'userDestroy'
  }
  if (!profileId) throw 'NO Data'
  return restoreDestroyedUser(login.objectId, profileId)
}
