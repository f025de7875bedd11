import type { CreateQuestions } from './question'
import { readyQuestions } from './readyQuestions'

/** Melodies without their bar lines. */
export const createdrawBarLineQuestion: CreateQuestions = (_type, count, { score } = {}) =>
  readyQuestions('drawbarline', count, score)
