import { initQuestionList } from './choices'
import { newQuestion, pick, type CreateQuestions } from './question'
import { tonalityKeys } from '../../shared/tables/melodies'

/** Melodies whose key is to be found. */
export const createtonalityAnalysisQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, tonalityKeys).map((key) =>
    newQuestion(type, score, {
      title1: '选择乐谱旋律调性',
      title2: key,
      title3: key,
      tag1: type,
      question: { initQuestion: initQuestionList(key, 4, tonalityKeys) },
      questionAnswer: { content: key },
    }),
  )
