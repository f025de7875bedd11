import { dialogs } from '@/phone'
import { isAnswered } from '../shared/judge'
import { tran } from '../shared/store'

/** Where the paper in work goes on: a comparison has a page of its own. */
export const placeOfWork = () => ({
  name: tran.questionState === 2 ? 'listenCompare' : 'apaperList',
  query: { type: 'reAnswer' },
})

export const askToGoOn = () =>
  dialogs.modal({
    content: '你还有未完成的试题,是否继续作答',
    confirmText: '继续答题',
    cancelText: '不答了',
  })

/** Whether the paper in work stays, although a link asks for another one. Nobody is asked who would lose nothing. */
export async function staysInWork(): Promise<boolean> {
  const isBegun = !!tran.questionState && !!tran.questions?.questionList.some(isAnswered)
  return isBegun && (await askToGoOn()) !== 'cancel'
}
