// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import type { TypeCode } from '../../shared/codes'
import { isAnswered } from '../../shared/judge'
import { audioPlayer } from '../../sound/theoryAudioPlayer'
import { generateQuestionUnstore } from '../bank/bank'
import QuestionArea from './QuestionArea.vue'

// Resolves at once, so that the listening types open without loading any sound.
vi.spyOn(audioPlayer, 'prepare').mockResolvedValue()

/**
 * Takes a question from the real bank and makes it reactive, so that the tests and the mounted
 * area share one object. A widget may come by a dynamic import: get throws until the selector is
 * there, and waitFor tries again for up to 20 seconds.
 */
async function open(type: TypeCode, selector: string) {
  const { questionList } = await generateQuestionUnstore(1, { type })
  const question = reactive(questionList[0]!)
  const area = mount(QuestionArea, { props: { questioninfo: question, index: 1 } })
  await vi.waitFor(() => area.get(selector), { timeout: 20_000 })
  return { question, area }
}

it.each<[TypeCode, key: string]>([
  ['intervaIdentify', '.answer-key'],
  ['listenchordIdentify', '.answer-key'],
  ['keysigconstruction', '.answer-key'],
  ['linkselect', '.answer-key'],
  ['signaturePic', '.answer-key'],
  ['recognitionbeat', '.answer-key'],
  ['dictatetempo', '.keypad .answer-key'],
  ['listendictatetempo', '.keypad .answer-key'],
  ['listendictatetempochoice', '.answer-key'],
])('%s: a touch is in the question at once, and none leaves it as it was', async (type, key) => {
  const { question, area } = await open(type, key)
  expect([isAnswered(question), area.emitted('answered')]).toEqual([false, undefined])
  // Not awaited on purpose: the next line runs before Vue renders again, so the click itself has
  // to write the answer and emit one event without arguments.
  void area.get(key).trigger('click')
  expect([isAnswered(question), area.emitted('answered')]).toEqual([true, [[]]])
  area.unmount()
})

it('a rhythm comes back with its cells', async () => {
  const { question, area } = await open('listendictatetempo', '.keypad .answer-key')
  await area.get('.keypad .answer-key').trigger('click')
  expect(question.selectBuList).toEqual([{ type: 'tempo', name: 'tempo1', index: 0 }, 'barLine'])
  await area.setProps({ isSolved: true })
  await area.setProps({ isSolved: false })
  // The first press on this last button still leaves two entries, the second one empties the list,
  // and an empty list is no answer.
  await area.findAll('.words button').at(-1)!.trigger('click')
  expect(question.selectBuList).toHaveLength(2)
  await area.findAll('.words button').at(-1)!.trigger('click')
  expect([question.selectBuList, isAnswered(question)]).toEqual([[], false])
  area.unmount()
})

// An emptied field falls back to the text that the question had when the field was opened. At
// first that is none, so the question is unanswered; after the way to the solution and back it is
// "slow", which outlives "fa".
it('a term keeps the earlier text when its field is emptied', async () => {
  const { question, area } = await open('musicalNotation', 'input')
  const write = (text: string) => area.get('input').setValue(text)
  await write('slow')
  await write('')
  expect(isAnswered(question)).toBe(false)
  await write('slow')
  await area.setProps({ isSolved: true })
  await area.setProps({ isSolved: false })
  await write('fa')
  await write('')
  expect(question.answer.content).toBe('slow')
  area.unmount()
})
