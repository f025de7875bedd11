import { computed, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { answerQuestion } from '../../shared/answerQuestion'
import type { Query } from '../../shared/records'
import { inWork, reviewed, tran } from '../../shared/store'
import { generateQuestionUnstore } from '../bank/bank'
import { placeOfWork, staysInWork } from '../goOn'
import { loadAhead } from '../runner/parts'
import { isCompareType, selectorOf } from './qualities'
import { useQuestions } from './useQuestions'

const COUNT = 15

/** Goes on with a comparison that was left, or begins the one that the address names. */
export function useComparison() {
  const router = useRouter()
  const route = useRoute()
  const isReview = 'r1' in route.query
  const shown = isReview ? reviewed : inWork
  const isOpen = ref((isReview || tran.questionState === 2) && isCompareType(shown.paper?.query?.type))
  /** The paper knows what it compares. */
  const query = computed(() => (isOpen.value && shown.paper?.query) || (route.query as Query))
  const type = computed(() => (isCompareType(query.value.type) ? query.value.type : undefined))
  const compared = computed(() => query.value.compareName ?? '')
  const questions = useQuestions(shown, () => query.value)

  /** A new paper takes the place of the one in work, unless there is none to be had. */
  async function createQuestion(compareName: string) {
    const cnName = selectorOf(questions.asked.value, compareName)
    try {
      const paper = await generateQuestionUnstore(COUNT, { type: type.value!, cnName })
      if (!paper.questionList.length) throw new Error('these sounds are unknown')
      tran.setQuestionIndex(1)
      tran.getQuestionList({ ...paper, query: { ...query.value, compareName } })
      tran.setQuestionState(2)
      isOpen.value = true
    } catch (error) {
      console.error('no comparison:', error)
    }
  }
  async function open() {
    // from a link; the menu has asked before
    if (!isReview && tran.questionState === 1 && (await staysInWork())) return router.replace(placeOfWork())
    if (type.value && !isReview) await createQuestion(compared.value)
    if (isOpen.value) return
    dialogs.toast('这组题还没有准备好，请稍后再试')
    await router.replace({ name: 'train' })
  }
  if (!isOpen.value) void open()
  watch(isOpen, (is) => is && loadAhead(shown.paper!), { immediate: true })

  return {
    ...questions,
    isOpen,
    isReview,
    type,
    compared,
    tap(side: string) {
      answerQuestion(questions.question.value!, { content: side })
      if (!isReview) tran.getQuestionList(tran.questions!)
    },
    /** Without a choice the same pair is asked anew. */
    dealSelect: (quality: string) => createQuestion(quality || compared.value),
    upPaper: () => router.push({ name: 'paperScantron', query: query.value }),
  }
}
