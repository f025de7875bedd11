import { dialogs } from '@/phone'
import { router } from '../../router'
import { tran } from '../../shared/store'

/** There is a paper in work: it goes on, or it is forgotten. */
export async function offerToGoOn() {
  const answer = await dialogs.modal({
    content: '你还有未完成的试题,是否继续作答',
    confirmText: '继续答题',
    cancelText: '不答了',
  })
  if (answer === 'confirm') {
    const name = tran.questionState === 2 ? 'listenCompare' : 'apaperList'
    void router.push({ name, query: { type: 'reAnswer' } })
  } else if (answer === 'cancel') {
    tran.clearQuestionStorage()
    tran.clearQuestionStorageState()
    tran.clearQuestionStorageIndex()
  }
}
