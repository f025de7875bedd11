import { dialogs } from '@/phone'
import { generateQuestion } from './bank/bank'
import { NotOpen } from './bank/createMockExams'
import { router } from '../router'
import type { PaperQuery } from '../shared/records'
import { tran } from '../shared/store'

/** Puts a new paper in place of the one in work. Says so when there is none to be had. */
export async function newPaper(query: PaperQuery, count = 15): Promise<boolean> {
  try {
    await generateQuestion(count, query)
  } catch (error) {
    console.error('no paper:', error)
    dialogs.toast(error instanceof NotOpen ? '尚未开放' : '这组题还没有准备好，请稍后再试')
    return false
  }
  tran.setQuestionState(0)
  tran.setQuestionIndex(1)
  return true
}

/** The one way to begin a paper: a new one, at its first question. */
export async function startPaper(query: PaperQuery, count?: number) {
  if (!(await newPaper(query, count))) return
  const { type, level } = query
  await router.push({ name: 'apaperList', query: query.query ?? { type, level } })
}
