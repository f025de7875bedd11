import { computed, ref } from 'vue'
import { onBeforeRouteLeave, useRoute, useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { hasWayBack } from '../../router'
import type { PaperQuery, Query, Questioninfo } from '../../shared/records'
import { placeOfWork, staysInWork } from '../goOn'
import { newPaper } from '../startPaper'
import { inWork, reviewed, tran } from '../../shared/store'
import { loadAhead } from './parts'

/** Whether the paper in work is the one that the address asks for. Screens of the app have just put theirs there. */
function isWanted({ type, level = '0' }: Query) {
  if (!tran.questions?.questionList.length) return false
  if (type === 'reAnswer' || hasWayBack()) return true
  const { papertype, questionList, level: own } = tran.questions
  const isSame = papertype === 'exam' ? type === 'mockexams' && level === own : type === questionList[0]!.type
  return isSame && tran.questionState === 1
}

/** The question whose solution led on to a lesson: back from there, it shows again. */
let explained: Questioninfo | undefined

/** The paper in work, or one that is looked at again: where the pupil is, and the ways on. */
export function usePaper() {
  const router = useRouter()
  const route = useRoute()
  const query = () => route.query as Query
  const isReview = 'r1' in query()
  const shown = isReview ? reviewed : inWork
  const isOpen = ref(false)
  const isSolved = ref(false)
  const paper = computed(() => (isOpen.value ? shown.paper : undefined))
  const question = computed(() => paper.value?.questionList[shown.index - 1])
  const isLast = computed(() => shown.index >= (paper.value?.questionList.length ?? 0))

  async function open() {
    if (!isReview && !isWanted(query()) && (await staysInWork())) {
      const { name } = route
      await router.replace(placeOfWork())
      if (route.name !== name) return
    }
    const isThere = isReview ? !!shown.paper : isWanted(query()) || (await newPaper(query() as unknown as PaperQuery))
    if (!isThere) return router.replace({ name: 'train' })
    const { questionList, title1 } = shown.paper!
    if (!isReview && tran.questionState !== 1) {
      tran.setQuestionState(1)
      shown.index = 1
    }
    shown.index = Math.min(shown.index, questionList.length)
    document.title = title1
    isOpen.value = true
    isSolved.value = !!explained && question.value === explained
    void loadAhead(shown.paper!)
  }
  void open()

  /** At every touch: phones end what lies in the background without a word. */
  const keep = () => {
    if (!isReview) tran.getQuestionList(paper.value!)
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
  const showscantron = () => router.push({ name: 'paperScantron', query: query() })
  onBeforeRouteLeave(({ name }) => {
    explained = isSolved.value && name === 'leessContainer' ? question.value : undefined
  })

  return {
    shown,
    paper,
    question,
    isLast,
    isSolved,
    isReview,
    keep,
    mynextquestion,
    mypreviousquestion,
    goAnswer,
    showscantron,
  }
}
