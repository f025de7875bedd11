/*
 * Marks a login as destroyed or lifts the mark, and sets passwords. Changes proven by an SMS code
 * run through `asOwner`: `logIn` stores the new token, the change runs under it, and the earlier
 * token is put back. Setting or lifting the mark replaces the password in the same update.
 */
import { storage } from '@/phone'
import { httpAjax, update } from '../request'
import { logIn, type LoginRecord } from './login'
import { getAppUserInfo } from './profile'

/** A password that nobody knows, so that no older one opens the account. */
function newPassword() {
  const bytes = crypto.getRandomValues(new Uint8Array(24))
  // Padding keeps two digits a byte (10 becomes "0a"), so 24 bytes always give 48 characters.
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export const putUserDestroyState = (loginId: string, isDestroy: boolean) =>
  update('_User', loginId, { isDestroy, password: newPassword() })

/** Somebody proves a login for one change to it. Whoever uses this phone stays signed in meanwhile, or nobody. */
async function asOwner<T>(phone: string, smsCode: string, change: (login: LoginRecord) => Promise<T>) {
  const token = storage.get('SESSION_TOKEN')
  try {
    return await change(await logIn({ mobilePhoneNumber: phone, smsCode }))
  } finally {
    // Runs after a failure too, since `logIn` may already have overwritten the token before the
    // change threw.
    if (token) storage.set('SESSION_TOKEN', token)
    else storage.remove('SESSION_TOKEN')
  }
}

export const destoryUser = (phone: string, smsCode: string) =>
  asOwner(phone, smsCode, async ({ objectId }) => {
    await putUserDestroyState(objectId, true)
    return 'ok' as const
  })

export async function restoreDestroyedUser(loginId: string, profileId: string) {
  try {
    await putUserDestroyState(loginId, false)
    return { ...(await getAppUserInfo(profileId)), loginType: 'destory' as const }
  } catch {
    throw '网络错误'
  }
}

export const resetPasswordByLogin = (smsCode: string, phone: string, password: string) =>
  asOwner(phone, smsCode, async ({ objectId, isDestroy }): Promise<{ msg: 'ok' | 'isDestroy' }> => {
    // A destroyed login keeps its random password; the caller only gets the state.
    if (isDestroy) return { msg: 'isDestroy' }
    await update('_User', objectId, { password })
    return { msg: 'ok' }
  })

export const resetPassword = (smsCode: string, body: { mobilePhoneNumber: string; password: string }) =>
  httpAjax<{ msg: string }>(`resetPasswordBySmsCode/${smsCode}`, 'PUT', body)
