/*
 * Makes two kinds of question that share nothing but this entry point. Mode questions are built
 * once from the pentatonic table when the module loads, and later calls pick from them. Terms are
 * loaded from the JSON of their level at each call, and a picked term becomes the title while its
 * pair of texts becomes the answer.
 */
import { THEORY_PICTURES } from '@/data/config'
import { loadStaticJson } from '../../shared/loadStaticJson'
import type { Options } from '../../shared/records'
import { newQuestion, pick, type CreateQuestions } from './question'
import { pentatonic } from '../../shared/tables/pentatonic'

/** Musical terms of two levels, to be explained, and pentatonic modes, to be found among four pictures. */
export const createMusicalNotationQuestion: CreateQuestions = async (type, count, { score } = {}) => {
  if (type === 'signaturePic') return pick(count, modeQuestions).map((question) => newQuestion(type, score, question))

  const terms = await loadStaticJson<Record<string, [solution: string, others: string]>>(
    type === 'musicalNotationM' ? 'MusicalNotation' : 'MusicalNotationCLevel',
  )
  return pick(count, Object.entries(terms)).map(([term, content]) =>
    newQuestion(type, score, {
      title1: '写出音乐术语的中文意思',
      title2: `${term} 是什么意思？`,
      tag1: type,
      question: { initQuestion: {} },
      questionAnswer: { content },
    }),
  )
}

const LETTERS = ['A', 'B', 'C', 'D'] as const
const modeQuestions = pentatonic.map(({ tonic, asked, modes }, i) => {
  const folder = `${THEORY_PICTURES}/img/music/${String(i + 1).padStart(2, '0')}`
  // Picture k + 1 shows `modes[k]` and carries letter k, so the answer is found by the place of
  // `asked` in `modes`: at index 2 it is "C", with 3.jpg. Reordering `modes` without the pictures
  // would make the answers wrong.
  const toneList: Options['toneList'] = LETTERS.map((choice, k) => ({ choice, content: `${folder}/${k + 1}.jpg` }))
  return {
    title1: `下面哪一个是${tonic.replace('b', '降').replace('#', '升')}${asked}调式？`,
    tag1: 'signaturePic',
    question: { name: '', initQuestion: { toneList } },
    questionAnswer: { content: [LETTERS[modes.indexOf(asked)]] },
  }
})
