// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import VoiceSheet from './VoiceSheet.vue'

const stop = vi.fn()
beforeEach(() => {
  vi.useFakeTimers()
  stop.mockReset()
  // `finished` never settles, so a recording can't end by itself here and only calls of `stop`
  // count.
  fakePhone({ media: { record: async () => ({ stop, finished: new Promise(() => {}) }) } })
  // Does nothing, as the events triggered here have no real pointer behind them to capture.
  HTMLElement.prototype.setPointerCapture = () => {}
})
afterEach(() => void vi.useRealTimers())

function open() {
  const sheet = mount(VoiceSheet, {
    props: { modelValue: { url: '' }, shown: true },
    global: { stubs: { ModalLayer: { template: '<div><slot /></div>' } } },
  })
  const button = sheet.get('.record-button')
  // Sends what a browser sends for a finger or mouse: the click follows the release and has
  // `detail` 1. A click from the keyboard has 0 and no pointer events before it.
  const press = async (ms: number) => {
    await button.trigger('pointerdown')
    await vi.advanceTimersByTimeAsync(ms)
    await button.trigger('pointerup')
    await button.trigger('click', { detail: 1 })
  }
  return { sheet, button, press }
}

it('a tap starts, the time runs, a tap ends', async () => {
  const { sheet, press } = open()
  await press(80)
  // 65 seconds must read 01:05, with the release of the first tap not having ended anything.
  await vi.advanceTimersByTimeAsync(65_000)
  expect([sheet.get('.clock').text(), stop.mock.calls.length]).toEqual(['01:05', 0])
  await press(80)
  expect(stop).toHaveBeenCalledOnce()
})

it('who holds the button ends by letting go', async () => {
  // The click after the long press must neither stop a second time nor count as a new tap.
  await open().press(2000)
  expect(stop).toHaveBeenCalledOnce()
})

it('the keyboard taps, too', async () => {
  const { button } = open()
  // The first click starts, so no stop yet; the second one stops.
  for (const calls of [0, 1]) {
    await button.trigger('click', { detail: 0 })
    await vi.advanceTimersByTimeAsync(100)
    expect(stop).toHaveBeenCalledTimes(calls)
  }
})
