/*
 * Keeps the identity of the user in four records: the messenger's ids, its profile, the backend's
 * login and the app's own user. Each action fills one of them. Some replace their record and
 * others merge into it, so what outlasts a call depends on the action.
 */
import { defineStore } from 'pinia'
import { deepClone } from '@/data/values'
import type { MessengerUser } from '@/phone'

/** The backend's answer to a sign-in; an empty one signs out. */
interface LoginAnswer {
  objectId?: string
  username?: string
  vqUserRelated?: unknown
  authData?: { weapp?: { openid: string; session_key: string } }
  phone?: string
}

/**
 * Both constants are spread into the state, which leaves them unchanged when the store is written
 * to.
 */
const noLogin = { objectId: '', username: '', openid: '', session_key: '', phone: '' }
const noProfile = { nickName: '', avatarUrl: '', gender: '', province: '', city: '', country: '' }

/** Who signed in, as the messenger and the backend know them. Nothing of it is kept across restarts. */
export const useUserStore = defineStore('user', {
  state: () => ({
    wxUserInfo: { openId: '', session_key: '', unionId: '' },
    wxAuthData: { openId: '', unionId: '', ...noProfile },
    bmobUserinfo: { ...noLogin, vqUserRelated: '' as unknown } as typeof noLogin & {
      vqUserRelated: unknown
    } & Partial<typeof noProfile>,
    appUserInfo: {} as Record<string, unknown>,
  }),
  actions: {
    setOpenIdAndSessionKey({ openId, session_key }: { openId: string; session_key: string }) {
      Object.assign(this.wxUserInfo, { openId, session_key })
    },
    setUnionId(unionId: string) {
      this.wxUserInfo.unionId = unionId
    },
    setWxAuthData(user: MessengerUser) {
      // Replaces the whole record, so nothing of an earlier profile is left; a missing `unionId`
      // becomes an empty text.
      this.wxAuthData = { openId: user.openId, unionId: user.unionId ?? '', ...profileOf(user) }
    },
    setBmobUserInfo(answer: LoginAnswer) {
      // Each field gets a default, so that a short answer clears what the login before had set.
      // Defaults stand in for undefined only, not for null.
      const { objectId = '', username = '', vqUserRelated = '', phone = '' } = answer
      // An answer without `authData` falls back to an empty object, and both keys become empty
      // texts.
      const { openid = '', session_key = '' } = answer.authData?.weapp ?? {}
      const login = { objectId, username, vqUserRelated, openid, session_key, phone }
      Object.assign(this.bmobUserinfo, login)
    },
    setBmobUserInfoFromButton(user: MessengerUser) {
      // Merges the profile into the login and leaves its ids and keys alone.
      Object.assign(this.bmobUserinfo, profileOf(user))
    },
    setappUserInfo(user: Record<string, unknown>) {
      this.appUserInfo = deepClone(user)
    },
  },
})

function profileOf({ nickName, avatarUrl, gender, province, city, country }: MessengerUser) {
  // The gender is kept as text, as in the empty profile: 1 becomes "1".
  return { nickName, avatarUrl, gender: String(gender), province, city, country }
}
