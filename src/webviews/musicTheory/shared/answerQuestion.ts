import type { Answer, Questioninfo } from './records'

/** Widgets write into the question itself: it is the one that the paper holds. Rhythms keep how they were written, too. */
export const answerQuestion = (
  question: Questioninfo,
  answer: Answer,
  selectBuList?: Questioninfo['selectBuList'],
): Questioninfo => Object.assign(question, { answer }, selectBuList && { selectBuList })
