import type { Answer, Questioninfo } from './records'

/** Widgets write into the question itself: it is the one that the paper holds. */
export const answerQuestion = (question: Questioninfo, answer: Answer): Questioninfo =>
  Object.assign(question, { answer })
