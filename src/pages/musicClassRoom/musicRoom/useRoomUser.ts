import { computed, ref } from 'vue'
import { dialogs } from '@/phone'
import { updataUserInfoFormWeChat } from '@/services/account'
import { me } from '@/services/currentUser'
import { bindPhone, getUserInfoByUnionId, NEW_TO_ROOMS, registerUserInfo } from '@/services/rooms'
import { useAppStore } from '@/store'

/** Who the user is in the cloud rooms: there the messenger's account counts. */
export function useRoomUser() {
  const userInfo = computed(() => useAppStore().musicRoomUser)
  const isLogin = computed(() => !!userInfo.value.objectId && !!me().unionId)
  const isLogining = ref(false)

  /** Answers what went wrong. */
  async function signIn(): Promise<string | undefined> {
    if (!me().unionId) await updataUserInfoFormWeChat(me().mobilePhoneNumber)
    const { unionId, mobilePhoneNumber } = me()
    if (!unionId) return '绑定微信登录失败'
    const found = await getUserInfoByUnionId(unionId)
    if (found.code === NEW_TO_ROOMS)
      return (await registerUserInfo()).code === '0000' ? undefined : '注册琴房用户信息失败'
    if (found.code !== '0000') return '查找琴房信息失败'
    if (found.data.phone) return
    const bound = await bindPhone(found.data.objectId, mobilePhoneNumber)
    return bound.code === '0000' ? undefined : '绑定手机号失败'
  }

  async function loginMusicRoom() {
    if (isLogining.value || isLogin.value) return
    isLogining.value = true
    const problem = await signIn().catch((error) => (Object(error).code === 'cancelled' ? '' : '网络错误请重试'))
    isLogining.value = false
    if (problem) dialogs.toast(problem)
  }
  return { userInfo, isLogin, isLogining, loginMusicRoom }
}
