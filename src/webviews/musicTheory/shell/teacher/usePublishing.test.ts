// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import type { Daily } from './publish'
import { usePublishing } from './usePublishing'

/**
 * vi.mock is moved above the imports, so the function its factory uses has to be hoisted too.
 */
const push = vi.hoisted(() => vi.fn())
vi.mock('vue-router', () => ({ useRouter: () => ({ push }) }))
const publish = vi.hoisted(() => vi.fn())
vi.mock('./publish', () => ({ publish }))

it('shows the code of the question on the screen, which is published once', async () => {
  vi.useFakeTimers()
  const said: string[] = []
  const dialogs = {
    // Confirming at once sends showmainView straight on to the code page; the text is kept for the
    // assertions.
    modal: async ({ content }: { content: string }) => (said.push(content), 'confirm' as const),
    toast: (text: string) => void said.push(text),
    takeBack: () => () => {},
  }
  fakePhone({ dialogs })
  vi.spyOn(console, 'error').mockImplementation(() => {})

  // Read anew at each tap, so changing it puts another question on the screen.
  let shareData = 'first'
  const page = mount({
    setup: () => usePublishing(() => ({ screen: 'dayPaperList', row: { shareData } })),
    template: '<i />',
  })
  async function tap(name: 'showmainView' | 'showqcode') {
    const done = (page.vm as unknown as ReturnType<typeof usePublishing>)[name]()
    // The fake clock has to move before the tap is awaited, or a tap that waits on a timer would
    // never end.
    await vi.advanceTimersByTimeAsync(30_000)
    await done
    await flushPromises()
  }
  const opened = () => push.mock.calls.map(([{ query }]) => query.urlstr)

  publish.mockResolvedValueOnce({ code: '0001', info: 'no line' })
  publish.mockImplementation(async ({ row }: Daily) => ({ code: '0000', info: '', data: `link to ${row.shareData}` }))

  await tap('showmainView')
  expect([said, opened()]).toEqual([['出题失败，请重试'], []])
  await tap('showmainView')
  expect(said.at(-1)).toContain('点击二维码')
  await tap('showqcode')
  shareData = 'second'
  await tap('showqcode')
  await tap('showqcode')
  expect(opened()).toEqual(['link to first', 'link to first', 'link to second', 'link to second'])
  // The refused try, the first question and the second one; tapping again for a row that has its
  // link adds none.
  expect(publish).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})
