import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { answerQuestion } from '../../shared/answerQuestion'
import type { Query } from '../../shared/records'
import { tran } from '../../shared/store'
import { useAsked } from '../runner/useShown'
import { begin } from '../startPaper'
import { comparisonOf, isCompareType } from './comparisons'
import { useCompareSteps } from './useCompareSteps'

/** Goes on with a comparison that was left, or begins the one that the address names. */
export function useComparison() {
  const router = useRouter()
  const route = useRoute()
  const { isReview, shown, paper } = useAsked()
  /** The paper knows what it compares. */
  const query = computed(() => paper.value?.query ?? (route.query as Query))
  const type = computed(() => (isCompareType(query.value.type) ? query.value.type : undefined))
  const compared = computed(() => query.value.compareName ?? '')
  const questions = useCompareSteps(shown, () => query.value)

  return {
    ...questions,
    paper,
    isReview,
    type,
    compared,
    tap(side: string) {
      answerQuestion(questions.question.value!, { content: side })
      if (!isReview) tran.getQuestionList(tran.questions!)
    },
    /** Without a choice the same pair is asked anew. */
    dealSelect: (quality: string) => begin(comparisonOf({ ...query.value, compareName: quality || compared.value })),
    upPaper: () => router.push({ name: 'paperScantron', query: query.value }),
  }
}
