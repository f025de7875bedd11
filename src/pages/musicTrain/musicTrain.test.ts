// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { theoryRoute } from './theoryRoute'

it.each([
  [{ name: 'apaperList', type: 'mockexams', level: '3' }, 'train/apaperList?type=mockexams&level=3'],
  [{ name: 'listenTrain', type: 'a&b' }, 'train/listenTrain?type=a%26b'],
  [
    { name: 'examAnalysisType', type: '{"levelTypeIdx":1,"questionIdx":2,"more":3}', level: '3' },
    `train/examAnalysisType?indexObj=${encodeURIComponent('{"levelTypeIdx":1,"questionIdx":2}')}`,
  ],
  [{ name: 'leessContainer', type: '{"index":0,"id":"a b"}', level: '3' }, 'train/leessContainer?index=0&id=a+b'],
  [{ name: 'elsewhere', level: '3' }, undefined],
])('leads %j to its screen', (query, route) => {
  expect(theoryRoute(query as { name: string })).toBe(route)
})

it('tells the theory app who is learning when it starts, a second later and whenever the page comes back', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const call = vi.fn()
  let show = () => {}
  fakePhone({
    webviews: { address: () => '' },
    onShow: (run) => void (show = run),
    WebviewBox: { name: 'WebviewBox', emits: ['start'], render: () => h('i') },
  })
  const { default: MusicTrain } = await import('./musicTrain.vue')
  const page = mount(MusicTrain)
  show()
  expect(call).not.toHaveBeenCalled()

  page.getComponent({ name: 'WebviewBox' }).vm.$emit('start', { call })
  useAppStore().setYueliUserInfo({ objectId: 'row', unionId: '' })
  vi.advanceTimersByTime(1000)
  useAppStore().setYueliUserInfo({ objectId: 'row', unionId: 'union' })
  show()
  expect(call.mock.calls.map(([name, text]) => [name, text.split('@')[1]])).toEqual([
    ['window.jsfunction', ''],
    ['window.jsfunction', 'row'],
    ['window.jsfunction', 'union'],
  ])
})
