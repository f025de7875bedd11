import type { Login } from '@/data/backend'
import { storage } from '@/phone'
import { useUserStore } from '@/store'
import { httpAjax, type RequestFailure } from '../request'

export type LoginRecord = Login & { objectId: string; sessionToken: string }

/** Requests prove this login from now on, also after the phone was switched off. */
export function keepLogin<L extends { objectId: string; sessionToken: string }>(login: L) {
  // a broken gateway answers with a page of its own
  if (!login?.objectId) throw { code: 999999, errorInfo: 'no login in the answer' } satisfies RequestFailure
  storage.set('SESSION_TOKEN', login.sessionToken)
  useUserStore().setBmobUserInfo(login)
  return login
}

export const logIn = async (
  by: { mobilePhoneNumber: string; smsCode: string } | { username: string; password: string },
) => keepLogin(await httpAjax<LoginRecord>('login', 'GET', by))
