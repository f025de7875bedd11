import type { Login } from '@/data/backend'
import { useUserStore } from '@/store'
import { httpAjax, type RequestFailure } from '../request'

export type LoginRecord = Login & { objectId: string; sessionToken: string }

/** Requests carry the token of this login from now on, so it alone can be changed. */
export function keepLogin<L extends { objectId: string; sessionToken: string }>(login: L) {
  // a broken gateway answers with a page of its own
  if (!login?.objectId) throw { code: 999999, errorInfo: 'no login in the answer' } satisfies RequestFailure
  useUserStore().setBmobUserInfo(login)
  return login
}

export const logIn = async (
  by: { mobilePhoneNumber: string; smsCode: string } | { username: string; password: string },
) => keepLogin(await httpAjax<LoginRecord>('login', 'GET', by))
