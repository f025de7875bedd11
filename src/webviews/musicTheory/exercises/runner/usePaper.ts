import { watchEffect } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { inWork, tran } from '../../shared/store'
import type { useShown } from './useShown'
import { useSolution } from './useSolution'
import { useSteps } from './useSteps'

/** A paper that is gone through question by question: where the pupil is, and the ways on. */
export function usePaper({ shown, paper }: ReturnType<typeof useShown>) {
  const router = useRouter()
  const route = useRoute()
  const steps = useSteps(shown)
  const isSolved = useSolution(() => steps.question.value)
  watchEffect(() => {
    if (paper.value) document.title = paper.value.title1
  })

  /** At every touch: phones end what lies in the background without a word. */
  const keep = () => {
    if (shown === inWork) tran.getQuestionList(paper.value!)
  }

  const goAnswer = () => (isSolved.value = true)
  /** From there the way leads back to a question, not to the solution of another one. */
  function showscantron() {
    const { solved, ...query } = route.query
    return router.push({ name: 'paperScantron', query, replace: !!solved })
  }

  return { ...steps, isSolved, keep, goAnswer, showscantron }
}
