import { screenElement } from './layers'

const CONTROL = 'button, a, input, textarea, summary, [role="button"], [role="tab"], [tabindex="0"]'
/** How long people tap again where nothing seemed to happen. */
const PATIENCE = 5000
/** How long they take to see that something else lies there now. */
const NOTICE = 500

const cover = document.createElement('i')
cover.ariaHidden = 'true'
Object.assign(cover.style, {
  position: 'fixed',
  width: '48px',
  height: '48px',
  translate: '-50% -50%',
  zIndex: '999999',
})
let lifting: ReturnType<typeof setTimeout> | undefined
let watching: ReturnType<typeof setInterval> | undefined

/** What a tap would hit, in a web view too. */
function controlAt(document: Document, x: number, y: number): Element | null | undefined {
  const hit = document.elementsFromPoint(x, y).find((element) => element !== cover)
  const inner = (hit as HTMLIFrameElement | undefined)?.contentDocument
  if (!hit || !inner) return hit?.closest(CONTROL)
  const { left, top } = hit.getBoundingClientRect()
  return controlAt(inner, x - left, y - top)
}

function spare(x: number, y: number) {
  Object.assign(cover.style, { left: `${x}px`, top: `${y}px` })
  document.body.append(cover)
  clearTimeout(lifting)
  lifting = setTimeout(() => cover.remove(), NOTICE)
}

function watch(x: number, y: number) {
  clearInterval(watching)
  const end = performance.now() + PATIENCE
  const tapped = controlAt(document, x, y)
  let under = tapped
  watching = setInterval(() => {
    const now = controlAt(document, x, y)
    if (now && now !== under && now !== tapped) spare(x, y)
    under = now
    if (performance.now() > end) clearInterval(watching)
  }, 60)
}

/**
 * A second tap was meant for what lay under the finger at the first one. What comes to lie there since, because a page, a
 * sheet or a row of buttons has gone, takes no tap for a moment. A finger that has moved elsewhere is served at once.
 */
export function spareSecondTaps(window: Window) {
  const heed = ({ clientX, clientY, detail }: MouseEvent) => {
    // a key has no place, and on a turned screen the pages lie across these coordinates
    if (!detail || screenElement().style.transform) return clearInterval(watching)
    const { left, top } = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 }
    watch(clientX + left, clientY + top)
  }
  window.addEventListener('click', heed, { capture: true })
}
