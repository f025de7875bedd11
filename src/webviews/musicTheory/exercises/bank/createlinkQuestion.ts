import { tripletKeys } from '../../notation/choice/triplets'
import { newQuestion, pick, type CreateQuestions } from './question'

/** Note values for which the triplet of the same length is to be found. */
export const createlinkQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, tripletKeys).map((item) =>
    newQuestion(type, score, {
      title1: '选择等于下列音符时值的三连音',
      title2: item,
      tag1: type,
      question: { initQuestion: {} },
      questionAnswer: { content: item },
    }),
  )
