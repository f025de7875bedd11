import { deepClone } from '@/data/values'
import type { UserInfo } from '@/phone'
import { signedInId } from '@/practice'
import { useAppStore, useUserStore } from '@/store'

export { signedInId }
/** The same as text: nobody is "-1". */
export const getCrntUserId = () => signedInId() ?? '-1'

export const getCrntUserInfo = () => {
  const { userInfo } = useAppStore()
  return userInfo.objectId ? deepClone(userInfo) : {}
}

/** "1" teacher, "2" student, "-1" nobody. */
export const getCrntUserRole = () => useAppStore().userInfo.role || '-1'

export const getappUserInfo = () => deepClone(useUserStore().appUserInfo)

/** Id of the login record, which is not the profile's. */
export const getBmobUserId = () => useUserStore().bmobUserinfo.objectId || '-1'

/** The signed-in profile; its `objectId` is empty when nobody is. */
export const me = (): UserInfo & { isTeacher: boolean } => {
  const { userInfo } = useAppStore()
  return { ...userInfo, isTeacher: userInfo.role === '1' }
}

/** The address of a web page that asks who has come. */
export const withUserId = (url: string) => `${url}${url.includes('?') ? '&' : '?'}userId=${me().objectId}`
