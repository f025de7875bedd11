// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import type { Webview } from './contract'
import WebviewBox from './WebviewBox.vue'
import { scopeOf, viewOf } from './webviews'

it('reaches the page that embeds it, and ends with the page', async () => {
  const page = mount(WebviewBox, { props: { src: '' }, attrs: { srcdoc: 'Theory' }, attachTo: document.body })
  const [[box]] = page.emitted('start') as [[Webview]]
  const frameElement = page.find('iframe').element
  const window = Object.assign(frameElement.contentWindow!, { frameElement })
  const { ended } = scopeOf(window)
  const view = viewOf(window)
  const closed = vi.fn()
  box.onClose(closed)

  view.post({ score: 98, answers: [1, undefined] })
  expect(page.emitted('message')).toEqual([[{ score: 98, answers: [1, null] }]])

  page.unmount()
  expect(ended.aborted).toBe(true)
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
})
