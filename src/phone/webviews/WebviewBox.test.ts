// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { PAGE, PageLife } from '../pages/hooks'
import type { Webview } from './contract'
import WebviewBox from './WebviewBox.vue'
import { scopeOf, viewOf } from './webviews'

it('reaches the page that embeds it, and ends with the page', async () => {
  const page = mount(WebviewBox, { props: { src: '' }, attrs: { srcdoc: 'Theory' }, attachTo: document.body })
  const [[box]] = page.emitted('start') as [[Webview]]
  const frameElement = page.find('iframe').element
  // `frameOf` looks the frame up by `window.frameElement`, so the window must carry it before
  // `scopeOf` and `viewOf` are called.
  const window = Object.assign(frameElement.contentWindow!, { frameElement })
  const { ended } = scopeOf(window)
  const view = viewOf(window)
  const closed = vi.fn()
  box.onClose(closed)

  // `post` copies through JSON, which has no undefined: inside a list it arrives as null.
  view.post({ score: 98, answers: [1, undefined] })
  expect(page.emitted('message')).toEqual([[{ score: 98, answers: [1, null] }]])

  page.unmount()
  expect(ended.aborted).toBe(true)
  // Closers run in a microtask after the closing call, so the test polls instead of expecting the
  // call at once.
  await expect.poll(() => closed).toHaveBeenCalledOnce()
})

it('hands the back key to a page of another address, which asks for it by a message', () => {
  const life = new PageLife()
  const global = { provide: { [PAGE as symbol]: life } }
  const page = mount(WebviewBox, { props: { src: '' }, attrs: { srcdoc: 'Scores' }, attachTo: document.body, global })
  const source = page.find('iframe').element.contentWindow!
  // Records what is sent to the framed page without delivering it.
  const posted = vi.spyOn(source, 'postMessage').mockImplementation(() => {})
  // The event is dispatched on the embedding window, with the frame's window as its `source`, the
  // way a message from the framed page arrives.
  const say = (wantsBack: boolean) => window.dispatchEvent(new MessageEvent('message', { source, data: { wantsBack } }))
  say(true)
  // `fire` answers a list with one entry for each listener; true means that the key was taken and
  // the page must not go back itself.
  expect(life.fire('back')).toEqual([true])
  expect(posted).toHaveBeenCalledWith('back', '*')
  say(false)
  expect(life.fire('back')).toEqual([false])
  page.unmount()
})

it('hands the back key to the view for as long as the view wants it', () => {
  const life = new PageLife()
  const page = mount(WebviewBox, {
    props: { src: '' },
    attrs: { srcdoc: 'Theory' },
    attachTo: document.body,
    global: { provide: { [PAGE as symbol]: life } },
  })
  const frameElement = page.find('iframe').element
  const view = viewOf(Object.assign(frameElement.contentWindow!, { frameElement }))
  const onBack = vi.fn()
  // No handler is set yet, so the view leaves the key to the page.
  expect(life.fire('back')).toEqual([false])
  view.onBack(onBack)
  expect(life.fire('back')).toEqual([true])
  // Undefined gives the key back.
  view.onBack(undefined)
  expect(life.fire('back')).toEqual([false])
  // Of the three presses only the second, made while the handler was set, reached the view.
  expect(onBack).toHaveBeenCalledOnce()
  page.unmount()
})
