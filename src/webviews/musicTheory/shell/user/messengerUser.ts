import { netHttpAjax } from '../../shared/requests'

/** Who is signed in to the messenger, in whose browser this page is open. */
export interface MessengerUser {
  openid: string
  /** Only of an account that other apps of ours know, too. */
  unionid?: string
  nickname: string
  headimgurl: string
  sex: number
  city: string
  province: string
  country: string
}

export async function messengerUser(): Promise<MessengerUser | undefined> {
  const { userInfo } = await netHttpAjax<{ userInfo?: MessengerUser }>('/webLogin/getCookie')
  return userInfo?.openid || userInfo?.unionid ? userInfo : undefined
}

/** Empty in any other browser. */
export const getWechatOpenId = async () => (await messengerUser())?.openid ?? ''
