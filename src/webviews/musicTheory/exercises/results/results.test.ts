import { expect, it } from 'vitest'
import type { PaperInfo, Questioninfo } from '../../shared/records'
import { scorePaper } from './scorePaper'
import { getTotalInfoByType, updateByQuestionList } from './statistics'

/** r is right, w wrong, - skipped. */
const paper = (answers: string, score = 1, level?: string) =>
  ({
    ...(level && { level }),
    questionList: [...answers].map((given) => ({
      ...{ type: 'intervaIdentify', tag1: '大三', tag2: '', score },
      questionAnswer: { content: '大三' },
      answer: { content: { r: '大三', w: '小三', '-': '' }[given] },
    })) as unknown as Questioninfo[],
  }) as PaperInfo

it.each([
  ['rr-', 1, 2, '66%', 2],
  ['---', 1, 0, '0%', 0],
  ['r'.repeat(9), 11, 9, '100%', 100],
  ['r'.repeat(8) + 'w', 11, 8, '88%', 88],
  ['r', 97, 1, '100%', 97],
])('scores %s of %i points each', (answers, points, rightcount, percent, score) => {
  expect(scorePaper(paper(answers, points))).toMatchObject({ rightcount, percent, score })
})

it('counts what was answered, over all levels', () => {
  updateByQuestionList(paper('rrw--'))
  updateByQuestionList(paper('rw', 1, '0'))
  updateByQuestionList(paper('r', 1, '1'))
  expect(getTotalInfoByType('intervaIdentify')).toMatchObject({ totalQTY: 6, correctQTY: 4, wrongQTY: 2 })
  expect(getTotalInfoByType('pitchIdentify').totalQTY).toBe(0)
})
