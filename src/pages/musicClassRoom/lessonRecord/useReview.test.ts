import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { useReview } from './useReview'

const server = testServer()

async function open(userId: string, id: string) {
  await testPhone(server.address, userId, { role: userId.startsWith('student') ? '2' : '1' }).use()
  const review = useReview()
  await review.load(id)
  await nextTick()
  return review
}

it.each([
  ['the leader of the camp', 'teacher002', true],
  ['the service staff', 'service001', true],
  ['the teacher whom it is about', 'teacher001', false],
  ['a pupil', 'student001', false],
])('lets %s write the review: %s %s', async (_who, userId, may) => {
  expect((await open(userId, 'record0002')).mayWrite.value).toBe(may)
})

it('keeps a begun review while the record is read anew, and publishes it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const review = await open('teacher002', 'record0002')
  review.comment.value = '示范充分'
  review.labelBtn('很有耐心')
  await review.load()
  await nextTick()
  expect([review.comment.value, review.tags.value]).toEqual(['示范充分', ['很有耐心']])
  expect(await review.relComm()).toBe(true)

  const { state, comment, tags } = await open('teacher002', 'record0002')
  expect([state.value, comment.value, tags.value]).toEqual(['stored', '示范充分', ['很有耐心']])
})
