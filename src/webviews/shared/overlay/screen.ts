/** What moves when the music is scrolled: the page, or the part of it that is turned by 90°. */
export function scrollerOf(element: Element): Element {
  for (let at = element.parentElement; at && at !== document.body; at = at.parentElement)
    if (/auto|scroll/.test(getComputedStyle(at).overflowY)) return at
  return document.documentElement
}

/** Where an element stands in what is scrolled, in its own pixels, whichever way that is turned. */
export function offsetIn(scroller: Element, element: HTMLElement) {
  const offset = { x: 0, y: 0 }
  for (let at: Element | null = element; at instanceof HTMLElement && at !== scroller; at = at.offsetParent) {
    offset.x += at.offsetLeft
    offset.y += at.offsetTop
  }
  return offset
}

/** Where an element is seen, as the page is read, whichever way that is turned. */
export function seenAt(element: Element) {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  const isTurned = document.documentElement.dataset.turned !== undefined
  return isTurned ? { left: top, top: -right, right: bottom, bottom: -left } : { left, top, right, bottom }
}
