import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { overLine, sayNoQuestions } from './overLine'

const broken = () => Promise.reject(new TypeError('Failed to fetch dynamically imported module'))

it.each([
  ['a table that doesn’t load', () => overLine(broken), '没有网络，连上后再试'],
  ['a row that can’t be read', () => Promise.reject({ code: 999999 }), '没有网络，连上后再试'],
  ['a type that is unknown', () => Promise.reject(new TypeError('no such type')), '这组题还没有准备好，请稍后再试'],
])('says why there are no questions: %s', async (_what, ask, said) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const toast = vi.fn()
  fakePhone({ dialogs: { toast } })
  await ask().catch(sayNoQuestions)
  expect(toast).toHaveBeenCalledWith(said)
})
