import { computed, watchEffect } from 'vue'
import { dialogs } from '@/phone'
import type { Query } from '../../shared/records'
import { tran } from '../../shared/store'
import { wordsOf } from './qualities'

/** The comparisons of the paper in work, one after another; `query` says what is compared. */
export function useQuestions(query: () => Query) {
  const asked = computed(() => query().cnName ?? '')
  const words = computed(() => wordsOf(query().type ?? ''))
  const count = computed(() => tran.questions?.questionList.length ?? 0)

  watchEffect(() => {
    const { kind, degree } = words.value
    document.title = `${asked.value}${degree}${kind} VS ${query().compareName}${kind}`
  })

  const say = (content: string) => void dialogs.modal({ content })
  return {
    asked,
    words,
    count,
    question: computed(() => tran.questions?.questionList[tran.questionIndex - 1]),
    mypreviousquestion: () => (tran.questionIndex <= 1 ? say('这是第一道题') : tran.delQuestionIndex()),
    mynextquestion: () => (tran.questionIndex >= count.value ? say('这是最后一道题了') : tran.addQuestionIndex()),
  }
}
