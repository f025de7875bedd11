import { isAnswered, judgeQuestion } from '../../shared/judge'
import type { PaperInfo } from '../../shared/records'

/** What a paper is worth: a verdict for each question, and their sums. */
export function scorePaper({ questionList }: PaperInfo) {
  const results = questionList.map((question) => {
    if (!isAnswered(question)) return 'none'
    return judgeQuestion(question) ? 'right' : 'wrong'
  })
  const right = questionList.filter((_, i) => results[i] === 'right')
  const sum = right.reduce((total, { score }) => total + score, 0)
  // the points of an exam are rounded
  const isFull = right.length === questionList.length && sum >= 98 && sum < 101
  return {
    results,
    rightcount: right.length,
    percent: `${Math.trunc((100 * right.length) / questionList.length)}%`,
    score: isFull ? 100 : Math.trunc(sum),
  }
}
