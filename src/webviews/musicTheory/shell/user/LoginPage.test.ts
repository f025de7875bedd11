// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import LoginPage from './LoginPage.vue'

const replace = vi.hoisted(() => vi.fn())
vi.mock('vue-router', () => ({
  useRoute: () => ({ query: { preRoute: '/yuelijichu' } }),
  useRouter: () => ({ replace, resolve: () => ({ name: 'known' }), currentRoute: { value: { name: 'login' } } }),
}))

// The columns after the title are the answer to every request, how often the page leaves through
// location.assign, and the arguments of each replace call. An openid without a unionid counts as
// signed in to the messenger, yet no account can be looked up by it.
it.each([
  ['sends whoever is a stranger to the messenger', {}, 1, []],
  ['leads on whom the messenger gives no name of ours', { userInfo: { openid: 'o1' } }, 0, [['/yuelijichu']]],
])('%s', async (_what, data, left, ledOn) => {
  const assign = vi.spyOn(location, 'assign').mockImplementation(() => {})
  fakePhone({ request: async () => ({ status: 200, data }) })
  mount(LoginPage)
  await flushPromises()
  expect([assign.mock.calls.length, replace.mock.calls]).toEqual([left, ledOn])
  assign.mockRestore()
  // The rows share this mock, so calls left in it would count in the next row.
  replace.mockClear()
})
