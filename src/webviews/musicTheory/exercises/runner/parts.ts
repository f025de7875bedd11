import { dialogs } from '@/phone'
import { kinds, type TypeCode } from '../../shared/codes'
import { load } from '../../shared/found'
import type { PaperInfo } from '../../shared/records'

/** What a pupil answers a question with, and what shows its solution. */
export const partsOf = (type: TypeCode) => ({
  widget: `notation/${kinds[type].widget}`,
  solution: `notation/answers/${kinds[type].answerView}`,
})

/** Where a paper leads. */
const SCREENS = [
  'exercises/runner/AnswerSheetPage',
  'exercises/results/ReportPage',
  'exercises/results/AnswersPage',
  'exercises/listening/CompareAnswersPage',
]

/**
 * By a link nothing of the app is on the phone. So whatever can follow the first question is loaded behind it: a line
 * that breaks then stops nobody.
 */
export async function loadAhead({ questionList }: PaperInfo, screens = SCREENS) {
  const parts = new Set(questionList.flatMap(({ type }) => Object.values(partsOf(type))))
  const [first] = parts
  try {
    await load(first!)()
    // let it be drawn
    await new Promise((resolve) => setTimeout(resolve, 1000))
    // nothing is loading, but the first call brings the script of all dialogs
    dialogs.hideLoading()
    await Promise.all([...screens, ...parts].map((part) => load(part)()))
  } catch (error) {
    console.warn('not loaded ahead:', error)
  }
}
