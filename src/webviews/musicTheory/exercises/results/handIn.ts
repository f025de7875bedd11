import { learnerHere } from '@/backend/handedIn'
import { now } from '@/data/clock'
import { formatDateTime } from '@/data/dates'
import { newDraft } from '@/data/values'
import { keepHandedIn } from '../../shared/handedIn'
import type { PaperInfo, Query } from '../../shared/records'
import { tran, userId } from '../../shared/store'
import { scorePaper } from './scorePaper'
import { updateByQuestionList } from './statistics'

/** Hands in a paper: it goes to the server as soon as there is a line. `false`: there is no room to keep it until then. */
export const createUserRecord = (unionId: string, { draft = newDraft(), ...paper }: PaperInfo) =>
  keepHandedIn({
    draft,
    writer: learnerHere(),
    paper: { unionId, questionList: JSON.stringify(paper), handedIn: formatDateTime(now()) },
  })

/**
 * Ends a paper, all at once: on its way to the server, counted, in the history, no longer in work. `false`: this device
 * has no room for it, and nothing has changed.
 */
export function handIn(paper: PaperInfo, paperQuery: Query): boolean {
  const { draft, title1, title2, questionList } = paper
  // whoever came by a link is nobody; in the app a newcomer's account may still be on its way
  const isSomebodys = userId.get() || learnerHere()
  if (isSomebodys && !createUserRecord(userId.get(), { ...paper, paperQuery })) return false

  tran.clearQuestionStorage()
  tran.setQuestionComplete(paper)
  const { rightcount } = scorePaper(paper)
  const date = now().toISOString()
  const entry = { question: paper, title1, title2, count: questionList.length, rightcount, date, draft }
  if (tran.addPaperStorage(entry)) updateByQuestionList(paper)
  return true
}
