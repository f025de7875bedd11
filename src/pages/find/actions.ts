import type { FindBanner, FindItem, FindLink } from '@/data/backend'
import { SERVICE_ACCOUNT } from '@/data/config'
import { dialogs, links, pages } from '@/phone'
import { withUserId } from '@/services/currentUser'

const SIGN_UP = '/pages/mirkActivity/activitySignUp'

const signUp = (type = '') => pages.open(SIGN_UP, { type, infoId: '' })
const webPage = (url: string) => pages.open(SIGN_UP, { url, isAll: true })

function say({ toastMsg, modelMsg }: FindLink) {
  if (!toastMsg && modelMsg) return void dialogs.modal({ title: '提示', content: modelMsg, showCancel: false })
  dialogs.toast(toastMsg || '敬请期待', { ms: 2000 })
}
const sayBroken = () => dialogs.toast('发生了些错误', { ms: 2000 })

function openOutside({ openUrl = '', scene, customParam }: FindBanner) {
  const address = `${withUserId(openUrl)}${scene ? `&scene=${scene}` : ''}`
  links.open(customParam ? `${address}&customParam=${customParam}` : address).catch(sayBroken)
}

export function tapSwiper(banner: FindBanner) {
  const { localUrl, isAll, url, type, openUrl, showToast } = banner
  if (localUrl) return pages.open(localUrl)
  if (isAll && url) return webPage(url)
  if (type) return signUp(type)
  if (openUrl) openOutside(banner)
  if (showToast) say(banner)
}

export function dealEvent(item: FindItem) {
  const { localUrl, type, url, text, videoMemo, id } = item
  if (localUrl) return pages.open(localUrl)
  if (!type) return
  if (type === 'video' && url) {
    const memo = videoMemo && JSON.stringify(videoMemo)
    return pages.open('/pages/music/videoPlay/videoPlay', { title: text || '视频', url, videoMemo: memo })
  }
  if (type === 'web' && url) return webPage(url)
  if (type === 'mirk_activity') return signUp(url)
  if (type === 'not_allow') return say(item)
  if (id) return pages.open('/pages/music/newAlbum/videoClass', { id })
  sayBroken()
}

export const upload_video = () =>
  dialogs.modal({
    title: '提示',
    content: `请添加客服微信“${SERVICE_ACCOUNT}”后，联系客服审核视频。`,
    showCancel: false,
  })
