import { useLoaded } from '@/ui/useLoaded'
import type { TypeCode } from '../../shared/codes'
import { loadStaticJson } from '../../shared/loadStaticJson'

/** What the exam asks: a list of levels, the easiest first. */
export interface Level {
  mainTitle: string
  question: QuestionType[]
}
export interface QuestionType {
  questionType: string
  questionScore: string
  questionTitle: string
  /** A word may lead to a paper, or to the tables of `imageUrl`. */
  titleSpan: { title: string; wordsArr: { value: string; css: string; questionType?: TypeCode | 'AnalysisTable' }[] }
  imageUrl?: string[]
  trainCard: Card[]
}
/** A link to a lesson, a paper or both. */
export interface Way {
  linkValue: string
  color: string
  lesson?: { title: string; group: number; number: number }
  questionType?: TypeCode
}
export interface Card extends Way {
  cardTitle: string
  spanArr: { value: string; color: string }[]
  pointsList?: (Way & { value: string })[]
}

export const loadExamPoints = () => loadStaticJson<Level[]>('examAnalysisJSON/examPointAnalysis')

export function useExamPoints() {
  const { content: levels, failed, load } = useLoaded(loadExamPoints)
  void load()
  return { levels, failed, load }
}
