import { expect, it } from 'vitest'
import { kinds } from './codes'
import { isAnswered, judgeQuestion } from './judge'
import { ANSWERS } from './testAnswers'

it.each(ANSWERS)('judges %s', (_what, question, isRight) => {
  expect(judgeQuestion(question)).toBe(isRight)
})

it('knows what is answered', () => {
  const answered = (content: unknown) => isAnswered({ answer: { content } })
  expect([0, 'A', [1], { keyName: 'c' }].map(answered)).toEqual([true, true, true, true])
  const none = [...Object.values(kinds).map(({ empty }) => empty), ['', ''], { keyName: '', group: '' }, undefined]
  expect(none.filter(answered)).toEqual([])
})
