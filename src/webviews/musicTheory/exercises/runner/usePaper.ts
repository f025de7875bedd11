import { computed, watchEffect } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { inWork, tran } from '../../shared/store'
import type { useShown } from './useShown'
import { useSolution } from './useSolution'

/** A paper that is gone through question by question: where the pupil is, and the ways on. */
export function usePaper({ shown, paper }: ReturnType<typeof useShown>) {
  const router = useRouter()
  const route = useRoute()
  const question = computed(() => paper.value?.questionList[shown.index - 1])
  const isLast = computed(() => shown.index >= (paper.value?.questionList.length ?? 0))
  const isSolved = useSolution(() => question.value)
  watchEffect(() => {
    if (paper.value) document.title = paper.value.title1
  })

  /** At every touch: phones end what lies in the background without a word. */
  const keep = () => {
    if (shown === inWork) tran.getQuestionList(paper.value!)
  }

  function mynextquestion() {
    if (isLast.value) dialogs.toast('最后一题了')
    else shown.index++
  }
  function mypreviousquestion() {
    if (shown.index <= 1) dialogs.toast('第一题了')
    else shown.index--
  }
  const goAnswer = () => (isSolved.value = true)
  /** From there the way leads back to a question, not to the solution of another one. */
  function showscantron() {
    const { solved, ...query } = route.query
    return router.push({ name: 'paperScantron', query, replace: !!solved })
  }

  return { question, isLast, isSolved, keep, mynextquestion, mypreviousquestion, goAnswer, showscantron }
}
