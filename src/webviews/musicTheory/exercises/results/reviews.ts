import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import { router } from '../../router'
import { judgeQuestion } from '../../shared/judge'
import type { PaperInfo, ReviewRow } from '../../shared/records'
import { tran } from '../../shared/store'
import { isEmpty } from '../../shared/values'

type Kept = Row<'yueliRecord'>
const paperOf = ({ questionList }: Kept) => JSON.parse(questionList) as PaperInfo

/** A whole paper. */
export function recordOf(row: Kept): ReviewRow {
  const paper = paperOf(row)
  const hasRecordQuestion = paper.questionList.filter(({ answer }) => !isEmpty(answer.content)).length
  return { ...row, questionList: paper, hasRecordQuestion }
}

/** What is left to learn of a paper: its wrong questions and those without an answer. */
export function wrongOf(row: Kept): ReviewRow {
  const paper = paperOf(row)
  const questionList = paper.questionList.filter((question) => !judgeQuestion(question))
  return { ...row, questionList: { ...paper, questionList }, allQuestion: paper.questionList.length }
}

/** Makes the paper of a row the one in work, to be gone through again. */
export function review({ questionList: paper, allQuestion }: ReviewRow) {
  if (allQuestion !== undefined && !paper.questionList.length)
    return void dialogs.modal({ content: '无错题', showCancel: false })
  const type = paper.questionList[0]?.type || paper.paperQuery?.type
  if (!type) return
  tran.getQuestionList(paper)
  tran.setQuestionIndex(1)
  tran.setQuestionState(2)
  if (type.includes('compare')) void router.push({ name: 'listenCompare', query: { r1: 1, ...paper.paperQuery } })
  else void router.push({ name: 'apaperList', query: { type, r1: 1, ...paper.paperQuery } })
}
