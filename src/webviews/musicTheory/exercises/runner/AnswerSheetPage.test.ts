// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import type { PaperInfo, Questioninfo } from '../../shared/records'
import { tran, userId } from '../../shared/store'
import { getTotalInfo } from '../results/statistics'
import AnswerSheetPage from './AnswerSheetPage.vue'

/**
 * vi.mock is lifted above the imports; vi.hoisted lifts the spy with it, so that it exists before
 * the mocked router is used.
 */
const push = vi.hoisted(() => vi.fn())
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }), useRouter: () => ({ push }) }))

it('ends a paper once, though its upload hangs and its report fails to open', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const toast = vi.fn()
  let keysTaken = 0
  // Goes up when the back key is taken and down when the returned function is called, so it tells
  // how many holds are still open.
  const takeBack = () => (keysTaken++, () => void keysTaken--)
  const dialogs = { modal: async () => 'confirm' as const, toast, takeBack }
  // The request never settles, so only the passing of time can end the wait for it.
  fakePhone({ dialogs, request: () => new Promise(() => {}) })
  const question = { type: 'intervaIdentify', tag1: '大三', score: 1, questionAnswer: { content: '大三' } }
  const questionList = [{ ...question, answer: { content: '大三' } } as Questioninfo]
  userId.set('pupil')
  tran.getQuestionList({ questionList, papertype: 'train', title1: '', title2: '' } as PaperInfo)
  tran.setQuestionState(1)
  // Only the first push fails; the later ones return undefined, as a bare spy does.
  push.mockRejectedValueOnce(new Error('not loaded'))

  const sheet = mount(AnswerSheetPage, { global: { config: { errorHandler: () => {} } } })
  const tap = () => sheet.get('.van-button').trigger('click')
  await tap()
  await flushPromises()
  // back on the paper, people would go on with it
  expect([tran.questionState, keysTaken, push.mock.calls.length]).toEqual([0, 1, 0])
  // The async form also runs the promises between the timers. After these 3 seconds the key is
  // given back and the first push has been tried.
  await vi.advanceTimersByTimeAsync(3000)
  expect([keysTaken, push.mock.calls.length]).toEqual([0, 1])

  // The second tap may only open the report again: were the paper handed in twice, the total and
  // the list would both say 2.
  await tap()
  await flushPromises()
  expect(push).toHaveBeenCalledTimes(2)
  expect(toast).toHaveBeenCalledWith('已交卷，成绩稍后会自动上传')
  expect([getTotalInfo().totalQTY, tran.paperList.length]).toEqual([1, 1])
  vi.useRealTimers()
})
