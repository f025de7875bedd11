import { isUnanswered, refusalOf, TOO_MUCH } from '@/data/result'
import { dialogs } from '@/phone'
import { TOO_MANY_TRIES } from '@/services/account'

export const isOffline = (failure: unknown) => isUnanswered(failure) || failure === '网络错误'

/** Another one was sent a moment ago, or too many. */
export const isTooSoon = (failure: unknown) => refusalOf(failure) === TOO_MUCH

/** What people read when a code that they typed was not taken. */
export function codeTextOf(failure: unknown): string {
  if (isOffline(failure)) return '网络错误请重试'
  return isTooSoon(failure) ? TOO_MANY_TRIES : '验证码错误'
}

/** What people read about a failure of the account service: a text, the backend's refusal, or no answer at all. */
export function textOf(failure: unknown): string {
  if (isOffline(failure)) return '网络错误请重试'
  if (isTooSoon(failure)) return '验证码发送频繁请稍后再试'
  return typeof failure === 'string' ? failure : (Object(failure).error ?? '操作失败请重试')
}

export const tellCancelled = () => dialogs.modal({ title: '提示', content: '用户已注销，请重新注册！' })
