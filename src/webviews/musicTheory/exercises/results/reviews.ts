import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import { router } from '../../router'
import { isAnswered, judgeQuestion } from '../../shared/judge'
import type { PaperInfo, ReviewRow } from '../../shared/records'
import { reviewed } from '../../shared/store'

type Kept = Row<'yueliRecord'>
const paperOf = ({ questionList }: Kept) => JSON.parse(questionList) as PaperInfo

/** A whole paper. */
export function recordOf(row: Kept): ReviewRow {
  const paper = paperOf(row)
  const hasRecordQuestion = paper.questionList.filter(isAnswered).length
  return { ...row, questionList: paper, hasRecordQuestion }
}

/** What is left to learn of a paper: its wrong questions and those without an answer. */
export function wrongOf(row: Kept): ReviewRow {
  const paper = paperOf(row)
  const questionList = paper.questionList.filter((question) => !judgeQuestion(question))
  return { ...row, questionList: { ...paper, questionList }, allQuestion: paper.questionList.length }
}

/** Goes through a paper again, from its first question. */
export function review({ questionList: paper, allQuestion }: ReviewRow) {
  if (allQuestion !== undefined && !paper.questionList.length)
    return void dialogs.modal({ content: '无错题', showCancel: false })
  const [question] = paper.questionList
  if (!question) return
  Object.assign(reviewed, { paper, index: 1 })
  const name = question.type.startsWith('compare') ? 'listenCompare' : 'apaperList'
  void router.push({ name, query: { r1: 1 } })
}
