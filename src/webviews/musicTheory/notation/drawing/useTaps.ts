import { onMounted, type Ref } from 'vue'
import type { Point } from './drawStaff'

/** A finger never stands quite still. A step on the smallest stave is more than this. */
const STILL = 4 // px

interface Touches {
  tap?: (at: Point) => void
  /** Where a finger stood that begins to move. */
  grab?: (at: Point) => void
  /** Without it a finger that moves taps where it leaves. */
  drag?: (at: Point) => void
}

/** Taps and drags on a layer, in its own coordinates, whichever way the page is turned. */
export function useTaps(layer: Readonly<Ref<SVGSVGElement | null>>, { tap, grab, drag }: Touches) {
  onMounted(() => {
    const element = layer.value!
    let start: PointerEvent | undefined
    let isDragged = false
    const pointOf = ({ clientX, clientY }: PointerEvent): Point =>
      new DOMPoint(clientX, clientY).matrixTransform(element.getScreenCTM()!.inverse())

    function follow(event: PointerEvent) {
      if (!drag || event.pointerId !== start?.pointerId) return
      if (!isDragged) {
        isDragged = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > STILL
        if (isDragged) grab?.(pointOf(start))
      }
      if (isDragged) drag(pointOf(event))
    }

    // the page below must not scroll
    element.style.touchAction = 'none'
    // else the browser takes a quick drag for a flick that goes on, and swallows the next tap on the page
    element.addEventListener('touchmove', (event) => event.preventDefault())
    element.addEventListener('pointerdown', (event) => {
      start = event
      isDragged = false
      element.setPointerCapture(event.pointerId)
    })
    element.addEventListener('pointermove', follow)
    element.addEventListener('pointerup', (event) => {
      // phones keep the first few pixels of a way to themselves
      follow(event)
      if (event.pointerId === start?.pointerId && !isDragged) tap?.(pointOf(event))
      start = undefined
    })
    element.addEventListener('pointercancel', () => (start = undefined))
  })
}
