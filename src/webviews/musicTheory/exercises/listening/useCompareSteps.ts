import { computed, watchEffect } from 'vue'
import { dialogs } from '@/phone'
import type { Query } from '../../shared/records'
import type { Shown } from '../../shared/store'
import { useSteps } from '../runner/useSteps'
import { wordsOf } from './comparisons'

/** The comparisons of a paper, one after another; `query` says what is compared. */
export function useCompareSteps(shown: Shown, query: () => Query) {
  const asked = computed(() => query().cnName ?? '')

  watchEffect(() => {
    const { kind, degree } = wordsOf(query().type ?? '')
    document.title = `${asked.value}${degree}${kind} VS ${query().compareName}${kind}`
  })

  const steps = useSteps(
    shown,
    (end) => void dialogs.modal({ content: end === 'first' ? '这是第一道题' : '这是最后一道题了' }),
  )
  return { ...steps, asked, index: computed(() => shown.index) }
}
