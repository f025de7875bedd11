import { dialogs } from '@/phone'
import { useOnce } from '@/ui/useOnce'
import { hasWayBack, router } from '../router'
import { isAnswered } from '../shared/judge'
import { sayNoQuestions } from '../shared/overLine'
import type { PaperQuery, Query } from '../shared/records'
import { tran } from '../shared/store'
import { generateQuestionUnstore } from './bank/bank'
import { NotOpen } from './bank/createMockExams'
import { comparisonOf, isCompareType } from './listening/comparisons'

const isComparison = () => isCompareType(tran.questions?.questionList[0]?.type)

/** Where the paper in work goes on: a comparison has a page of its own. */
export const placeOfWork = () => ({
  name: isComparison() ? 'listenCompare' : 'apaperList',
  query: { type: 'reAnswer' },
})

export const askToGoOn = () =>
  dialogs.modal({
    content: '你还有未完成的试题,是否继续作答',
    confirmText: '继续答题',
    cancelText: '不答了',
  })

/**
 * The only way for a new paper to take the place of the one in work. Whoever would lose answers is asked first, and may
 * want to go on with them (`confirm`) or not say (`dismissed`). It says itself when there is no paper to be had.
 */
export async function begin(query: PaperQuery, count = 15): Promise<'begun' | 'failed' | 'confirm' | 'dismissed'> {
  if (!tran.questionState) tran.readAgain()
  if (tran.questionState && tran.questions?.questionList.some(isAnswered)) {
    const answer = await askToGoOn()
    if (answer !== 'cancel') return answer
  }
  try {
    const paper = await generateQuestionUnstore(count, query)
    if (!paper.questionList.length) throw new Error('these questions are unknown')
    tran.getQuestionList(paper)
    tran.setQuestionIndex(1)
    tran.setQuestionState(isComparison() ? 2 : 1)
    return 'begun'
  } catch (error) {
    if (error instanceof NotOpen) dialogs.toast('尚未开放')
    else sayNoQuestions(error)
    return 'failed'
  }
}

/** Begins a paper and opens it, or the one in work if that is to go on. */
export const startPaper = useOnce(async (query: PaperQuery, count?: number) => {
  const outcome = await begin(query, count)
  const { type, level } = query
  if (outcome === 'begun') await router.push({ ...placeOfWork(), query: query.query ?? { type, level } })
  else if (outcome === 'confirm') await router.push(placeOfWork())
})

/**
 * Whether the paper in work is the one that an address asks for. Whoever comes from a screen of the app, or goes back, finds
 * the paper in work, whatever its type; only a link from outside is compared. So no lesson may link to a paper's address.
 */
function isWanted({ type, level = '0', cnName }: Query) {
  if (!tran.questionState || !tran.questions?.questionList.length) return false
  if (type === 'reAnswer' || hasWayBack()) return true
  const { papertype, questionList, level: own, query } = tran.questions
  if (papertype === 'exam') return type === 'mockexams' && level === own
  return type === questionList[0]!.type && cnName === query?.cnName
}

/**
 * For a screen that shows the paper in work: puts the one there that its address asks for. `false`: another screen opens
 * instead, since the paper that goes on isn't one of its own, or there is none.
 */
export async function openWork(query: Query): Promise<boolean> {
  const { name } = router.currentRoute.value
  const asked = isCompareType(query.type) ? comparisonOf(query) : (query as unknown as PaperQuery)
  // on the way back from its report a paper is over
  const outcome = isWanted(query) ? 'begun' : query.type === 'reAnswer' ? 'failed' : await begin(asked)
  const place = outcome === 'failed' ? { name: 'train' } : placeOfWork()
  if (outcome !== 'begun' || place.name !== name) await router.replace(place)
  return place.name === name
}
