/*
 * Asks for a paper of a single topic and checks its headings, its points and that the stored
 * questions stay untouched.
 */
import { expect, it } from 'vitest'
import { tran } from '../../shared/store'
import { generateQuestionUnstore } from './bank'

it('makes a paper of a topic, while the one in work stays', async () => {
  const before = tran.questions
  const paper = await generateQuestionUnstore(15, { type: 'pitchIdentify' })
  expect(paper).toMatchObject({ title1: '专项训练', title2: '音符辨认', papertype: 'train' })
  expect(paper.questionList.map(({ score }) => score)).toEqual(Array(15).fill(1))
  // `toBe` wants the same object, not an equal one.
  expect(tran.questions).toBe(before)
})
