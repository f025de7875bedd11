import { dialogs } from '@/phone'

export function hasAgreed(agreed: boolean, ms = 1500) {
  if (!agreed) dialogs.toast('登录/注册前请先阅读并同意相关协议', { ms })
  return agreed
}
