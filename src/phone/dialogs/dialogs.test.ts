// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { topLayer } from '../layers'
import { asked, loading, toast } from './board'
import { dialogsFor } from './dialogs'

// The tests read the shared state of `board` directly, so what `draw` mounts may render nothing.
vi.mock('./Board.vue', () => ({ default: { render: () => null } }))

/**
 * Nobody keeps the controller of the default signal, so dialogs of this scope don't end by
 * themselves.
 */
const scope = (ended = new AbortController().signal) => ({ window, ended })
const dialogs = dialogsFor(scope())
const content = () => asked.value?.shape.kind === 'modal' && asked.value.shape.content

beforeEach(() => void vi.useFakeTimers())

it('keeps toast and loading apart, and each toast its own time', () => {
  dialogs.toast('第一')
  vi.advanceTimersByTime(1000)
  dialogs.showLoading('加载中')
  dialogs.toast('第二', { ms: 3000 })
  // The first toast's timer still fires at 1500 ms and must leave the second alone, which isn't
  // its own. The second came at 1000 and ends at 4000; this stops at 3999.
  vi.advanceTimersByTime(2999)
  expect(toast.value?.text).toBe('第二')
  dialogs.hideLoading()
  dialogs.hideLoading()
  expect([toast.value?.text, loading.value]).toEqual(['第二', undefined])
  vi.advanceTimersByTime(1)
  expect(toast.value).toBeUndefined()
})

it('asks several questions one after the other, and each gets its own answer', async () => {
  const first = dialogs.modal({ content: '第一' })
  const second = dialogs.actionSheet(['甲', '乙'])
  const third = dialogs.modal({ content: '第三' })
  expect(content()).toBe('第一')
  asked.value!.settle('confirm')
  // The next question doesn't come at once: the board stays empty for a moment, which is over
  // after 300 ms.
  expect(asked.value).toBeUndefined()
  vi.advanceTimersByTime(300)
  asked.value!.settle(1)
  vi.advanceTimersByTime(300)
  topLayer()!.onBack()
  expect(await Promise.all([first, second, third])).toEqual(['confirm', 1, 'dismissed'])
  vi.advanceTimersByTime(300)
  expect(topLayer()).toBeUndefined()
})

it('closes what a web view opened once that is gone', async () => {
  const view = new AbortController()
  const itsOwn = dialogsFor(scope(view.signal))
  itsOwn.toast('来自网页')
  itsOwn.showLoading()
  itsOwn.takeBack(() => {})
  const answers = [itsOwn.modal({ content: '一' }), itsOwn.actionSheet(['二'])]
  // This one waits behind two questions of the view. The abort must answer both of those, the
  // shown and the waiting one, and leave this in the line.
  const other = dialogs.modal({ content: '三' })
  view.abort()
  expect([toast.value, loading.value]).toEqual([undefined, undefined])
  expect(await Promise.all(answers)).toEqual(['dismissed', null])
  vi.advanceTimersByTime(300)
  expect(content()).toBe('三')
  asked.value!.settle('cancel')
  expect(await other).toBe('cancel')
  expect(topLayer()).toBeUndefined()
})

it('asks in the browser’s own window when its own can’t be loaded', async () => {
  // `dialogs.ts` remembers in `drawn` that the board was loaded. Only a fresh module tries the
  // import again and meets the mock that throws.
  vi.resetModules()
  vi.doMock('./Board.vue', () => {
    throw new Error('another build took its place')
  })
  // `showCancel` is true unless told, so the plain way asks `confirm`, and its `false` becomes
  // "cancel".
  vi.stubGlobal('confirm', () => false)
  const { dialogsFor } = await import('./dialogs')
  expect(await dialogsFor(scope()).modal({ content: '重新打开？' })).toBe('cancel')
})
