import { APP_NAME } from '@/data/config'
import { errorJSON } from '@/data/values'
import { messenger, storage, type MessengerUser } from '@/phone'
import { useUserStore } from '@/store'
import { Toast } from '../feedback'
import { find, get } from '../request'
import { getAppUserInfo, updateAppUserInfoFromWeChat } from './profile'

/** Who has only changed their mind is told nothing. */
async function orToast<T>(answer: Promise<T>, text: string) {
  try {
    return await answer
  } catch (error) {
    if (Object(error).code !== 'cancelled') Toast('none', `${APP_NAME}：${text}`)
    throw error
  }
}

/** Asks the messenger who the user is and keeps the answer for the phone-binding page. */
async function identify(): Promise<MessengerUser & { unionId: string; token: string }> {
  await orToast(messenger.signIn(), '获取微信授权失败')
  const { unionId, token = '', ...user } = await orToast(messenger.userInfo(), '获取用户信息失败')
  if (!unionId) throw 'info error'
  const known = { ...user, unionId }
  const store = useUserStore()
  store.setOpenIdAndSessionKey({ openId: user.openId, session_key: token })
  store.setUnionId(unionId)
  store.setBmobUserInfoFromButton(known)
  store.setWxAuthData(known)
  return { ...known, token }
}

async function findByUnionId(unionId: string) {
  const [profile] = await find('appUserInfo', { where: { unionId } })
  return profile?.mobilePhoneNumber ? profile : undefined
}

/** "unknown" when no account carries the identity: the phone-binding page then asks for the phone. */
export async function getUserInfoFormWeChat(): Promise<'wxLogin' | 'userDestroy' | 'unknown'> {
  const { unionId, token } = await identify()
  try {
    const profile = await findByUnionId(unionId)
    if (!profile?.bmob_owner_id) return 'unknown'
    const { isDestroy, vqUserRelated } = await get('_User', profile.bmob_owner_id)
    if (isDestroy) return 'userDestroy'
    // here the messenger's word is the login
    useUserStore().setBmobUserInfo({})
    storage.set('SESSION_TOKEN', token)
    await getAppUserInfo(vqUserRelated![0]!.objectId)
    return 'wxLogin'
  } catch (error) {
    console.error('messenger sign-in:', errorJSON(error))
    return 'unknown'
  }
}

/** Binds the messenger identity to the phone's profile. It rejects with `cancelled` where that is not wanted after all. */
export async function updataUserInfoFormWeChat(phone: string): Promise<true> {
  if (!phone) throw 'invalid moblie number'
  return updateAppUserInfoFromWeChat(await identify(), phone)
}
