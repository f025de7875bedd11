import { onHide, onShow, onUnload } from '@/phone'

/**
 * Tells whether the page is in front: `pages.back` closes whichever is, and a dialog stands over it. So whoever has waited
 * for an answer looks first. `turned` hears of each change.
 */
export function useInFront(turned = () => {}) {
  let isInFront = true
  const turn = (now: boolean) => () => {
    isInFront = now
    turned()
  }
  onShow(turn(true))
  onHide(turn(false))
  onUnload(turn(false))
  return () => isInFront
}
