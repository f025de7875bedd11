import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { tolvUserRegister } from '@/services/account'
import { codeTextOf, textOf } from './failures'

it.each([
  [207, '验证码错误'],
  [10007, '尝试次数过多，请稍后再试'],
  [undefined, '网络错误请重试'],
])('tells who types a code and meets %s what to do', async (code, text) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  setActivePinia(createPinia())
  fakePhone({
    request: async () => (code ? { status: 400, data: { code, error: 'refused' } } : Promise.reject(new Error('lost'))),
  })
  const refused = await tolvUserRegister(false, { mobilePhoneNumber: '13800000002' }, '1').catch((failure) => failure)
  expect([textOf(refused), codeTextOf({ code: code ?? 999999 })]).toEqual([text, text])
})
