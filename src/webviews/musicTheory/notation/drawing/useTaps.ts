import { onMounted, type Ref } from 'vue'
import type { Point } from './drawStaff'

/** A finger never stands quite still. */
const STILL = 6 // px

/** Taps and drags on a layer, in its own coordinates, whichever way the page is turned. */
export function useTaps(
  layer: Readonly<Ref<SVGSVGElement | null>>,
  { tap, drag }: { tap?: (at: Point) => void; drag?: (at: Point) => void },
) {
  onMounted(() => {
    const element = layer.value!
    let start: PointerEvent | undefined
    let isDragged = false
    const pointOf = ({ clientX, clientY }: PointerEvent): Point =>
      new DOMPoint(clientX, clientY).matrixTransform(element.getScreenCTM()!.inverse())

    // the page below must not scroll
    element.style.touchAction = 'none'
    // else the browser takes a quick drag for a flick that goes on, and swallows the next tap on the page
    element.addEventListener('touchmove', (event) => event.preventDefault())
    element.addEventListener('pointerdown', (event) => {
      start = event
      isDragged = false
      element.setPointerCapture(event.pointerId)
    })
    element.addEventListener('pointermove', (event) => {
      if (!drag || event.pointerId !== start?.pointerId) return
      isDragged ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > STILL
      if (isDragged) drag(pointOf(event))
    })
    element.addEventListener('pointerup', (event) => {
      if (event.pointerId === start?.pointerId && !isDragged) tap?.(pointOf(event))
      start = undefined
    })
    element.addEventListener('pointercancel', () => (start = undefined))
  })
}
