import type { TypeCode } from '../../src/webviews/musicTheory/shared/codes'
import type { PaperInfo, Questioninfo } from '../../src/webviews/musicTheory/shared/records'
import { createMockExams } from '../../src/webviews/musicTheory/exercises/bank/createMockExams'
import { questionsOf } from '../../src/webviews/musicTheory/exercises/bank/questionsOf'

/** Of many terms that are right a pupil types one. */
const solved = ({ type, questionAnswer: { content } }: Questioninfo) =>
  type.startsWith('musicalNotation') ? (content as string[])[0] : content

/** As a pupil answers who can most of it: every fifth question like the one before, the seventh not at all. */
const answered = (paper: PaperInfo): PaperInfo => ({
  ...paper,
  questionList: paper.questionList.map((question, i, all) => {
    if (i === 6) return question
    const before = all[i - 1]
    const isMixedUp = i % 5 === 4 && before?.type === question.type
    return { ...question, answer: { content: solved(isMixedUp ? before : question) } }
  }),
})

const topic = (title2: string, questionList: Questioninfo[]): PaperInfo => ({
  questionList,
  papertype: 'train',
  title1: '专项训练',
  title2,
})

const ask = (type: TypeCode, count: number, cnName?: { tag1: string; tag2: string }) =>
  questionsOf(type, count, { query: { type, cnName } })

/** Two that were handed in. */
export const papers: PaperInfo[] = [
  { ...answered(topic('音程辨认', await ask('intervaIdentify', 15))), paperQuery: { type: 'intervaIdentify' } },
  { ...answered(await createMockExams('0')), paperQuery: { type: 'mockexams', level: '0' } },
]
/** A question of the day in each form. */
export const daily: PaperInfo[] = [
  topic('音符辨认', await ask('pitchIdentify', 1)),
  {
    ...topic('音程对比', await ask('compareintervaIdentify', 1, { tag1: '大三', tag2: '小三' })),
    currentTypeName: '大三',
    compareTypeName: '小三',
  },
]
