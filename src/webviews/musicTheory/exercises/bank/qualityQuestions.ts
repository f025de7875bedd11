import { groupBy } from '@/data/values'
import { parseNoteName } from '../../shared/music'
import type { PaperQuery, Sides, ToneNote } from '../../shared/records'
import { shuffleArr } from '../../shared/values'
import { newQuestion, onStaff, pick, type CreateQuestions } from './question'
import type { Quality } from '../../shared/tables/qualities'

/** Intervals and chords are asked in the same ways: to be named, seen or heard, to be written, to be told apart. */
export const qualityQuestions =
  (table: Quality[], word: '音程' | '和弦'): CreateQuestions =>
  (type, count, { score, query } = {}) => {
    const title1 = `请辨认下列${word}:`
    if (query?.cnName)
      return pairs(count, table, query.cnName).map((pair) =>
        newQuestion(type, score, { title1, ...comparison(...pair) }),
      )

    return spread(count, table).map((quality) => {
      const { cnName } = quality
      if (type !== 'intervalconstruction' && type !== 'chordconstruction')
        return newQuestion(type, score, {
          title1,
          tag1: cnName,
          question: onStaff(notesOf(quality, 1.3333)),
          questionAnswer: { content: cnName },
        })
      const given = parseNoteName(quality.notes[0]!)
      return newQuestion(type, score, {
        title1: `根据${word}名称在乐谱上向上构建${word}`,
        title2: cnName,
        tag1: cnName,
        question: onStaff([type === 'intervalconstruction' ? { ...given, isQ: 'Y' } : given]),
        questionAnswer: { content: notesOf(quality, '1') },
      })
    })
  }

/** Which side is the asked quality? */
function comparison(asked: Quality, other: Quality) {
  const right = Math.random() < 0.5 ? 'A' : 'B'
  const [A, B] = (right === 'A' ? [asked, other] : [other, asked]).map((side) => notesOf(side, 1.333333))
  const initQuestion: Sides = { TimeSignature: '', Clef: 'treble', toneList: [{ A: A!, B: B! }] }
  return {
    tag1: asked.cnName,
    question: { initQuestion, compareType: other.cnName },
    questionAnswer: { content: right },
  }
}

const notesOf = ({ notes }: Quality, duration: ToneNote['duration']): ToneNote[] =>
  notes.map((name) => ({ ...parseNoteName(name), duration }))

/** As many of each group as of the next, in random order. */
function spread(count: number, table: Quality[]) {
  const groups = shuffleArr([...groupBy(table, ({ group }) => group).values()])
  return shuffleArr(groups.flatMap((group, i) => pick(Math.floor((count + i) / groups.length), group)))
}

/** Places of the asked quality, each with any place of the other one. */
function pairs(count: number, table: Quality[], { tag1, tag2 }: Required<PaperQuery>['cnName']) {
  const asked = table.filter(({ cnName }) => [tag1].flat().includes(cnName))
  const others = table.filter((one) => (tag2 ? [tag2].flat().includes(one.cnName) : !asked.includes(one)))
  return others.length ? pick(count, asked).map((one) => [one, pick(1, others)[0]!] as const) : []
}
