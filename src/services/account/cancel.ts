import { httpAjax, update } from '../request'
import { logIn } from './login'
import { getAppUserInfo } from './profile'

/** A password that nobody knows, so that no older one opens the account. */
function newPassword() {
  const bytes = crypto.getRandomValues(new Uint8Array(24))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export const putUserDestroyState = (loginId: string, isDestroy: boolean) =>
  update('_User', loginId, { isDestroy, password: newPassword() })

export async function destoryUser(phone: string, smsCode: string): Promise<'ok'> {
  try {
    const { objectId } = await logIn({ mobilePhoneNumber: phone, smsCode })
    await putUserDestroyState(objectId, true)
    return 'ok'
  } catch {
    throw 'error'
  }
}

export async function restoreDestroyedUser(loginId: string, profileId: string) {
  try {
    await putUserDestroyState(loginId, false)
    return { ...(await getAppUserInfo(profileId)), loginType: 'destory' as const }
  } catch {
    throw '网络错误'
  }
}

export async function resetPasswordByLogin(
  smsCode: string,
  phone: string,
  password: string,
): Promise<{ msg: 'ok' | 'isDestroy' }> {
  const { objectId, isDestroy } = await logIn({ mobilePhoneNumber: phone, smsCode })
  if (isDestroy) return { msg: 'isDestroy' }
  await update('_User', objectId, { password })
  return { msg: 'ok' }
}

export const resetPassword = (smsCode: string, body: { mobilePhoneNumber: string; password: string }) =>
  httpAjax<{ msg: string }>(`resetPasswordBySmsCode/${smsCode}`, 'PUT', body)
