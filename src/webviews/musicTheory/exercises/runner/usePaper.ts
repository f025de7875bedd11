import { computed, onUnmounted, ref, type Ref } from 'vue'
import { onBeforeRouteLeave, useRoute, useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { hasWayBack } from '../../router'
import type { PaperQuery, Query, Questioninfo } from '../../shared/records'
import { newPaper } from '../../shared/startPaper'
import { tran } from '../../shared/store'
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

/** The paper in work: where the pupil is, and the ways on. Each of them takes the answer along. */
export function usePaper(area: Readonly<Ref<{ upLoadAn(): void } | null>>) {
  const router = useRouter()
  const query = useRoute().query as Query
  const isOpen = ref(false)
  const isSolved = ref(false)
  const paper = computed(() => (isOpen.value ? tran.questions : undefined))
  const question = computed(() => paper.value?.questionList[tran.questionIndex - 1])

  async function open() {
    if (!isWanted(query) && !(await newPaper(query as unknown as PaperQuery))) return router.replace({ name: 'train' })
    const { questionList, title1 } = tran.questions!
    if (tran.questionState !== 1) {
      tran.setQuestionState(1)
      tran.setQuestionIndex(1)
    }
    if (tran.questionIndex > questionList.length) tran.setQuestionIndex(questionList.length)
    document.title = title1
    isOpen.value = true
    isSolved.value = !!explained && question.value === explained
    void loadAhead(tran.questions!)
  }
  void open()

  const keep = () => tran.getQuestionList(paper.value!)
  function offerAnswer() {
    area.value?.upLoadAn()
    keep()
  }

  function mynextquestion() {
    offerAnswer()
    if (tran.questionIndex >= paper.value!.questionList.length) dialogs.toast('最后一题了')
    else tran.addQuestionIndex()
  }
  function mypreviousquestion() {
    offerAnswer()
    if (tran.questionIndex <= 1) dialogs.toast('第一题了')
    else tran.delQuestionIndex()
  }
  function goAnswer() {
    offerAnswer()
    isSolved.value = true
  }
  const showscantron = () => router.push({ name: 'paperScantron', query })
  const leave = () => {
    if (paper.value) offerAnswer()
  }
  // phones end what lies in the background without a word
  const page = new AbortController()
  for (const event of ['visibilitychange', 'pagehide']) addEventListener(event, leave, page)
  onUnmounted(() => page.abort())
  // to the answer sheet, to a lesson, or back
  onBeforeRouteLeave(({ name }) => {
    leave()
    explained = isSolved.value && name === 'leessContainer' ? question.value : undefined
  })

  const isReview = 'r1' in query
  return { paper, isSolved, isReview, keep, mynextquestion, mypreviousquestion, goAnswer, showscantron }
}
