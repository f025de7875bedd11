import { newQuestion, pick, type CreateQuestions } from './question'

const tripletItems = ['all', 'two', 'four', 'eight', 'sixteen']

/** Note values for which the triplet of the same length is to be found. */
export const createlinkQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, tripletItems).map((item) =>
    newQuestion(type, score, {
      title1: '选择等于下列音符时值的三连音',
      title2: item,
      tag1: type,
      question: { initQuestion: {} },
      questionAnswer: { content: item },
    }),
  )
