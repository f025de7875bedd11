/*
 * Checks which of the two tools still opens when the microphone is denied.
 */
import { expect, it, vi } from 'vitest'
import type { Webview } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { openMetronome, openTuner } from './tools'

it('whoever declines the microphone gets the metronome, which doesn’t listen, and no tuner', async () => {
  const create = vi.fn((_app: string) => ({ show() {} }) as unknown as Webview)
  fakePhone({
    dialogs: { modal: async () => 'confirm' },
    permissions: {
      probe: async () => false,
      // The user agrees to the app's own question but then denies the system's, so `openTuner`
      // stops before it creates a webview.
      request: async (names) => ({ granted: [], deniedPresent: names, deniedAlways: [] }),
    },
    webviews: { create },
  })
  openMetronome()
  await openTuner()
  expect(create.mock.calls.map(([app]) => app)).toEqual(['metronome'])
})
