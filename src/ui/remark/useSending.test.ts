/*
 * Sends a remark whose upload takes five minutes on fake timers, once to its end and once broken
 * off. Toasts and the closing of the page go into one list, so their order is checked too.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useSending } from './useSending'

const said: string[] = []
let pressBack: () => void
beforeEach(() => {
  vi.useFakeTimers()
  // A failed upload is logged, which is expected here and kept out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  said.length = 0
  fakePhone({
    dialogs: {
      // The question before sending is answered with yes.
      modal: async () => 'confirm',
      toast: (text) => void said.push(text),
      takeBack: (onBack) => ((pressBack = onBack), () => {}),
    },
    pages: { back: async () => void said.push('closes') },
  })
})
afterEach(() => void vi.useRealTimers())

function sending() {
  const write = vi.fn(async (_draft: string, _clips: string[]) => ({ code: '0000', info: '', data: 1 }) as const)
  // The third argument of `setTimeout` is handed to `resolve` as the clips.
  const upload = () => new Promise<string[]>((resolve) => setTimeout(resolve, 5 * 60_000, ['clip.mp3']))
  return { write, send: useSending({ begun: () => true, upload, write, done: '评论成功' }) }
}

it('waits for clips that go up for minutes, and sends them', async () => {
  const { write, send } = sending()
  const sent = send()
  await vi.advanceTimersByTimeAsync(4 * 60_000)
  expect(said).toEqual([])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await sent).toBe(true)
  expect(write.mock.lastCall![1]).toEqual(['clip.mp3'])
  expect(said).toEqual(['评论成功', 'closes'])
})

it('is called off by the back key meanwhile, and stays on its page', async () => {
  const { write, send } = sending()
  const sent = send()
  await vi.advanceTimersByTimeAsync(1000)
  pressBack()
  expect(await sent).toBe(false)
  // Runs past the end of the upload: clips that arrive late must not be written.
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect([write.mock.calls.length, said]).toEqual([0, ['评论失败']])
})
