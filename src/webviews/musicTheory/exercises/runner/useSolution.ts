import { computed, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { newDraft } from '@/data/values'
import type { Questioninfo } from '../../shared/records'

/** The solution that was asked for last, and the step that leads to it: sent on or loaded anew, its address opens none. */
const explained = shallowRef<{ question?: Questioninfo; step?: string }>({})

/** Whether the solution shows. It is a step on the way: back closes it, and back from its lesson it shows again. */
export function useSolution(question: () => Questioninfo | undefined) {
  const router = useRouter()
  const route = useRoute()
  return computed({
    get: () =>
      'solved' in route.query && route.query.solved === explained.value.step && question() === explained.value.question,
    set(is) {
      if (!is) return router.back()
      const step = newDraft()
      explained.value = { question: question(), step }
      void router.push({ query: { ...route.query, solved: step } })
    },
  })
}
