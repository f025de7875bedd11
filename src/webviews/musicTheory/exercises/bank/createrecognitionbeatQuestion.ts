import { initQuestionList } from './choices'
import { newQuestion, pick, type CreateQuestions } from './question'
import { BEATS } from '../../shared/tables/melodies'

const beatMelodies = Object.entries(BEATS).flatMap(([signature, melodies]) =>
  melodies.map((_, i) => ({ signature, title3: signature.replace('/', '') + i })),
)
const upTo = (most: number, unit: number) => Array.from({ length: most }, (_, i) => `${i + 1}/${unit}`)
const beatChoices = [...upTo(12, 2), ...upTo(9, 4), ...upTo(15, 8)]

/** Part of a whole note that fills a bar. */
const lengthOf = (signature: string) => {
  const [beats, unit] = signature.split('/').map(Number)
  return beats! / unit!
}

/** Melodies whose time signature is to be found. */
export const createrecognitionbeatQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, beatMelodies).map(({ signature, title3 }) => {
    // bars of 4/4 are as long as those of 2/2: only one may be offered
    const others = beatChoices.filter((choice) => lengthOf(choice) !== lengthOf(signature))
    return newQuestion(type, score, {
      title1: '选择乐谱对应的节拍号',
      title2: signature,
      title3,
      tag1: type,
      question: { initQuestion: initQuestionList(signature, 4, others) },
      questionAnswer: { content: signature },
    })
  })
