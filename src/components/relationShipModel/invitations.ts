import { APP_NAME, MESSENGER_APP_ID, MESSENGER_AUTH_URL, WEB_HOST } from '@/data/config'
import { dialogs } from '@/phone'
import { sealInvitation } from '@/services/relations'
import { covered, shareOut, succeeded } from '@/ui'

/**
 * The invited person first signs in to the messenger's page, which goes on to the link: all that stands behind `go=`, with a
 * query of its own.
 */
export const cardAddress = (link: string) => {
  const signIn = `${WEB_HOST}/webLogin/getWechatUserInfo?go=${link}`
  const query = [
    `appid=${MESSENGER_APP_ID}`,
    `redirect_uri=${encodeURIComponent(signIn)}`,
    'response_type=code',
    'scope=snsapi_userinfo',
    'state=STATE',
  ]
  return `${MESSENGER_AUTH_URL}?${query.join('&')}#wechat_redirect`
}

/** Sends a card to a chat. Answers whether it has gone. */
export async function shareInvitation(link: string, title: string): Promise<boolean> {
  if (!link) {
    dialogs.toast('汀柯Vexa: 参数错误,发送失败')
    return false
  }
  const sealed = await covered(() => sealInvitation(link))
  if (!succeeded(sealed, '网络错误请重试')) return false
  const card = {
    type: 'web',
    href: cardAddress(sealed.data),
    title,
    summary: `${APP_NAME}，越练越动听~`,
    imageUrl: `${WEB_HOST}/tolv/logoTOLV.png`,
  } as const
  return shareOut(card, 'WXSceneSession')
}
