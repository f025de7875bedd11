import { topLayer } from '../layers'
import { isAppPage } from './missing'

const LOOK_EVERY = 500 // ms
/** Most pages are there by then. */
const PATIENCE = 2500 // ms

/**
 * Lies over a frame whose page doesn't answer yet, with a way back: the page's own comes with its scripts, and a line can
 * hang. Answers how to take it away.
 */
export function coverWhileLate(element: HTMLIFrameElement, isAwaited = () => isAppPage(element)): () => void {
  const begun = Date.now()
  const cover = Object.assign(document.createElement('div'), { className: 'webview-late' })
  cover.setAttribute('role', 'status')
  cover.innerHTML = `<p>网络有点慢，还在加载…</p>
    <button class="van-button van-button--default van-button--normal">返回</button>`
  cover.querySelector('button')!.onclick = () => topLayer()?.onBack()

  function look() {
    // a hidden one is loaded ahead
    const isSeen = getComputedStyle(element).visibility !== 'hidden'
    if (Date.now() < begun + PATIENCE || !isSeen || !isAwaited()) return
    clearInterval(timer)
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight, style } = element
    cover.style.cssText = `left: ${offsetLeft}px; top: ${offsetTop}px; width: ${offsetWidth}px; height: ${offsetHeight}px;
      z-index: ${style.zIndex || 'auto'}`
    element.after(cover)
  }
  const timer = setInterval(look, LOOK_EVERY)
  return () => {
    clearInterval(timer)
    cover.remove()
  }
}
