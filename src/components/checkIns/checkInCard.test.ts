// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { fakePhone } from '@/phone/fake'
import CheckInCard from './CheckInCard.vue'

it('every star of a check-in asks for a score, also the one that it has', async () => {
  setActivePinia(createPinia())
  fakePhone({})
  const card = mount(CheckInCard, { props: { entry: { score: 4 }, reviewer: true, attached: {} } })
  for (const star of [4, 2]) await card.get(`[aria-label="${star}星"]`).trigger('click')
  expect(card.emitted('score')).toEqual([[4], [2]])
})
