import type { Answer, Questioninfo } from './records'

/** Into the question itself: it is the one that the paper holds. Rhythms keep how they were written, too. */
export const answerQuestion = (question: Questioninfo, answer: Answer, selectBuList?: Questioninfo['selectBuList']) =>
  void Object.assign(question, { answer }, selectBuList && { selectBuList })
