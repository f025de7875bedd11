import { expect, it } from 'vitest'
import { tran } from '../../shared/store'
import { generateQuestion, generateQuestionUnstore } from './bank'

it('makes a paper of a topic the one in work', async () => {
  await generateQuestion(15, { type: 'pitchIdentify' })
  expect(tran.questions).toMatchObject({ title1: '专项训练', title2: '音符辨认', papertype: 'train' })
  expect(tran.questions!.questionList.map(({ score }) => score)).toEqual(Array(15).fill(1))
})

it('keeps the paper in work when there is no other to be had', async () => {
  const before = tran.questions
  await expect(generateQuestion(15, { type: 'nothing' as 'pitchIdentify' })).rejects.toThrow()
  await generateQuestionUnstore(3, { type: 'noteconstruction' })
  expect(tran.questions).toBe(before)
})
