import { dataOf, type FailCode, type ServiceResult } from '@/data/result'
import { dialogs } from '@/phone'

type Texts = string | ({ else: string } & { [code in FailCode]?: string })

/** Whether there is `data` now. Of a failure it says the text, or the one for its code. */
export function succeeded<R extends ServiceResult<unknown>>(
  result: R,
  texts: Texts,
): result is Extract<R, { code: '0000' }> {
  if (result.code === '0000') return true
  console.error(result.code, result.info)
  dialogs.toast(typeof texts === 'string' ? texts : (texts[result.code] ?? texts.else))
  return false
}

/** The data, for `useLoaded`: of a failure it says the text and throws it. */
export function dataOrSay<T>(result: ServiceResult<T>, texts: Texts): T {
  succeeded(result, texts)
  return dataOf(result)
}
