import type { TypeCode } from '../../shared/codes'
import { loadStaticJson } from '../../shared/loadStaticJson'
import type { PaperInfo } from '../../shared/records'
import { questionsOf } from './questionsOf'

export interface MockExam extends Pick<PaperInfo, 'title1' | 'title2' | 'levelId' | 'level'> {
  /** The parts in their order, each with the points of one question. */
  questionList: { type: TypeCode; num: number; score: number }[]
}

/** The exam of this level isn't written yet. */
export class NotOpen extends Error {}

/** The exam of a level, the easiest is 0. */
export async function createMockExams(level = '0'): Promise<PaperInfo> {
  const { dataArray } = await loadStaticJson<{ dataArray: MockExam[] }>('mockExams')
  const exam = dataArray[Number(level)]
  if (!exam) throw new NotOpen(`there is no exam of level ${level}`)
  const parts = await Promise.all(exam.questionList.map(({ type, num, score }) => questionsOf(type, num, { score })))
  return { ...exam, papertype: 'exam', questionList: parts.flat() }
}
