import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useWayOut } from './useWayOut'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  ['refused before it is shown', ['refuse', 'show'], 1],
  ['left before the refusal came', ['show', 'unload', 'refuse'], 0],
  ['left after it', ['show', 'refuse', 'unload'], 0],
  ['refused under another page', ['show', 'hide', 'refuse'], 0],
  ['that comes back to the front', ['show', 'hide', 'refuse', 'show'], 1],
] as const)('closes nothing but its own page: one %s', (_what, events, closed) => {
  const back = vi.fn(async () => {})
  const page = { show() {}, hide() {}, unload() {}, refuse: () => giveUp('没有权限') }
  fakePhone({
    pages: { back },
    dialogs: { toast() {} },
    onShow: (run) => void (page.show = run),
    onHide: (run) => void (page.hide = run),
    onUnload: (run) => void (page.unload = run),
  })
  const giveUp = useWayOut()
  for (const event of events) page[event]()
  vi.advanceTimersByTime(5000)
  expect(back).toHaveBeenCalledTimes(closed)
})
