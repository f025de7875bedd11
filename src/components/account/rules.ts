import { dialogs } from '@/phone'

/** Mainland numbers: 13 to 19 and nine more digits. */
export const isMobile = (phone: string) => /^1[3456789]\d{9}$/.test(phone)

export function hasAgreed(agreed: boolean, ms = 1500) {
  if (!agreed) dialogs.toast('登录/注册前请先阅读并同意相关协议', { ms })
  return agreed
}
