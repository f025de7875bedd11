import { dataOf, type FailCode, REFUSED, type ServiceResult, TOO_LONG, TOO_MUCH } from '@/data/result'
import { dialogs } from '@/phone'

/** What only a refusal can tell: another try would not help. */
const REFUSALS: { [code in FailCode]?: string } = {
  [REFUSED]: '没有权限，请重新登录或联系老师',
  [TOO_MUCH]: '操作太频繁，请稍后再试',
  [TOO_LONG]: '内容太长，请缩短后再试',
}
type Texts = string | ({ else: string } & { [code in FailCode]?: string })

export const textFor = (code: FailCode, texts: Texts): string =>
  typeof texts === 'string' ? (REFUSALS[code] ?? texts) : (texts[code] ?? REFUSALS[code] ?? texts.else)

/** Whether there is `data` now. Of a failure it says the text, or the one for its code. */
export function succeeded<R extends ServiceResult<unknown>>(
  result: R,
  texts: Texts,
): result is Extract<R, { code: '0000' }> {
  if (result.code === '0000') return true
  console.error(result.code, result.info)
  dialogs.toast(textFor(result.code, texts))
  return false
}

/** The data, for `useLoaded`: of a failure it says the text and throws it. */
export function dataOrSay<T>(result: ServiceResult<T>, texts: Texts): T {
  succeeded(result, texts)
  return dataOf(result)
}
