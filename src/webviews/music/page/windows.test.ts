// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import type { PageParams, Phone } from '@/phone'
import { fakePhone } from '@/phone/fake'
import PageWindows from './PageWindows.vue'
import { newState } from './state'
import type { Studio } from './studio'
import { Windows } from './windows'

it('says so when the metronome window has no sound to play, and stops', async () => {
  const modal = vi.fn<Phone['dialogs']['modal']>()
  fakePhone({ dialogs: { modal } })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const clicks = { setConfig: vi.fn(), play: () => Promise.reject(new Error('no line')), stop() {} }
  const state = newState({ musicInstrument: 'Flute' } as PageParams)
  state.modal = 'metronome'
  const player = { mainEngine: { numerator: 3 }, setBpm() {} }
  const modes = { refresh() {} }
  const windows = new Windows({ state, modes, studio: { clicks, player } as unknown as Studio } as never)
  const page = mount(PageWindows, { props: { state, windows } })
  await page.get('[aria-label="试听"]').trigger('click')
  expect(clicks.setConfig).toHaveBeenCalledWith({ bpm: 60, rhythm: 'off', metroCnt: 3 })
  await vi.waitFor(() => expect(modal).toHaveBeenCalledOnce())
  expect(page.find('[aria-label="试听"]').exists()).toBe(true)
})
