import { screenElement } from './layers'

/*
 * A second tap was meant for what lay under the finger at the first one. What comes to lie there since, because a page, a
 * sheet or a row of buttons has gone, takes no tap for a moment. A finger that has moved elsewhere is served at once.
 */

const CONTROL = 'button, a, input, textarea, summary, [role="button"], [role="tab"], [tabindex="0"]'
/** Whoever closes several pages in a row needn't look: the next arrow is what they want. */
const ARROW = '[aria-label="返回"]'
/** How long people tap again where nothing seemed to happen. */
const PATIENCE = 5000
/** The slow second half of a double tap comes within this time. */
const DOUBLE = 800
/** How long people take to see that something else lies there now. */
const NOTICE = 500
/** A finger that comes back lands this near, in pixels. */
const NEAR = 32

/** The last tap, while a second one may follow. */
let last: { place: DOMPoint; time: number; control: Element | null; byMouse: boolean } | undefined
/** What lies there now. */
let under: Element | null = null
/** Until then nothing that is new there takes a tap. */
let spared = 0
let watching: ReturnType<typeof setInterval> | undefined

/** The documents whose taps are heard: the app's own. */
const heard = new WeakSet<Window>()
/**
 * For pages of others, and for a mouse, which sees by it that nothing can be clicked. Elsewhere a finger needs none, whose
 * swipes it would stop.
 */
const cover = document.createElement('i')
cover.hidden = true
Object.assign(cover.style, {
  position: 'fixed',
  width: `${2 * NEAR}px`,
  height: `${2 * NEAR}px`,
  translate: '-50% -50%',
  zIndex: '999999',
})

const isFrame = (element?: Element | null): element is HTMLIFrameElement => element?.localName === 'iframe'

/** From a web view's own coordinates to those of the app, whose screen may be turned. */
function wayOut(frame: Element | null) {
  const way = new DOMMatrix(frame ? screenElement().style.transform : '')
  const { left = 0, top = 0, right = 0, bottom = 0 } = frame?.getBoundingClientRect() ?? {}
  way.e = way.b > 0 ? right : left
  way.f = way.b < 0 ? bottom : top
  return way
}

/** What a tap would hit, in a web view too. Of others' pages nothing is known, so each is one control. */
function controlAt(document: Document, at: DOMPoint): Element | null {
  const hit = document.elementsFromPoint(at.x, at.y).find((element) => element !== cover)
  if (!isFrame(hit)) return hit?.closest(CONTROL) ?? null
  if (!heard.has(hit.contentWindow!) || !hit.contentDocument) return hit
  return controlAt(hit.contentDocument, at.matrixTransform(wayOut(hit).inverse()))
}

const isWanted = (control: Element | null) =>
  control === last?.control || !!(control?.matches(ARROW) && last?.control?.matches(ARROW))

function look() {
  if (!last) return
  const now = controlAt(document, last.place)
  const time = performance.now()
  if (now !== under) spared = Math.max(time + NOTICE, last.time + DOUBLE)
  under = now
  cover.hidden = time > spared || !now || isWanted(now) || !(last.byMouse || isFrame(now))
  if (time > last.time + PATIENCE) forget()
}

function forget() {
  clearInterval(watching)
  last = undefined
  spared = 0
  cover.hidden = true
}

export function spareSecondTaps(window: Window) {
  const heed = (event: PointerEvent) => {
    // a key has no place
    if (!event.detail || event.target === cover) return
    const byMouse = event.pointerType === 'mouse'
    const place = new DOMPoint(event.clientX, event.clientY).matrixTransform(wayOut(window.frameElement))
    const control = (event.target as Element).closest(CONTROL)
    look()
    const isNear = last && Math.hypot(place.x - last.place.x, place.y - last.place.y) < NEAR
    if (isNear && !byMouse && !isWanted(control) && performance.now() < spared) {
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    forget()
    last = { place, time: performance.now(), control, byMouse }
    under = controlAt(document, place)
    Object.assign(cover.style, { left: `${place.x}px`, top: `${place.y}px` })
    document.body.append(cover)
    // a finger's next tap looks again itself
    watching = setInterval(look, byMouse ? 16 : 60)
  }
  heard.add(window)
  window.addEventListener('click', heed, { capture: true })
  // whoever scrolls has seen what lies there
  window.addEventListener('pointercancel', forget)
}
