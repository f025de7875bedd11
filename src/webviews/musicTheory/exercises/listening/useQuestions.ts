import { computed, watchEffect } from 'vue'
import { dialogs } from '@/phone'
import type { Query } from '../../shared/records'
import type { Shown } from '../../shared/store'
import { wordsOf } from './qualities'

/** The comparisons of a paper, one after another; `query` says what is compared. */
export function useQuestions(shown: Shown, query: () => Query) {
  const asked = computed(() => query().cnName ?? '')
  const words = computed(() => wordsOf(query().type ?? ''))
  const count = computed(() => shown.paper?.questionList.length ?? 0)

  watchEffect(() => {
    const { kind, degree } = words.value
    document.title = `${asked.value}${degree}${kind} VS ${query().compareName}${kind}`
  })

  const say = (content: string) => void dialogs.modal({ content })
  return {
    asked,
    words,
    count,
    index: computed(() => shown.index),
    question: computed(() => shown.paper?.questionList[shown.index - 1]),
    mypreviousquestion: () => (shown.index <= 1 ? say('这是第一道题') : shown.index--),
    mynextquestion: () => (shown.index >= count.value ? say('这是最后一道题了') : shown.index++),
  }
}
