import { computed, ref } from 'vue'
import { useOwnProfile } from '@/components/account/useOwnProfile'
import { nameAmong } from '@/data/names'
import { dialogs } from '@/phone'
import { updataUserInfoFormWeChat } from '@/services/account'
import { me } from '@/services/currentUser'
import {
  bindPhone,
  getUserInfoByUnionId,
  hasFreedRooms,
  NEW_TO_ROOMS,
  registerUserInfo,
  saveNickname,
} from '@/services/rooms'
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
    // they may have said it since
    const name = nameAmong(me().nickName)
    if (name && !nameAmong(found.data.nickName)) await saveNickname(name)
    if (found.data.phone) return
    const bound = await bindPhone(found.data.objectId, mobilePhoneNumber)
    return bound.code === '0000' ? undefined : '绑定手机号失败'
  }

  async function loginMusicRoom() {
    if (isLogining.value) return
    isLogining.value = true
    const problem = await signIn().catch((error) => (Object(error).code === 'cancelled' ? '' : '网络错误请重试'))
    isLogining.value = false
    if (problem) dialogs.toast(problem)
  }

  const reload = useOwnProfile()
  /** Rooms of theirs that the messenger no longer leads to. */
  const isElsewhere = ref(false)
  /** Children may share a messenger: it leads to another account since, or here again. */
  async function enter() {
    if (!(await reload())) return
    if (me().unionId) await loginMusicRoom()
    else isElsewhere.value = await hasFreedRooms()
  }
  return { userInfo, isLogin, isLogining, isElsewhere, loginMusicRoom, enter }
}
