import { onMounted, type Ref } from 'vue'

/** Browsers don't let a finger scroll what is turned by a quarter: there its way to the right leads down the sheet. */
export function useTurnedScroll(sheet: Readonly<Ref<HTMLElement | null>>) {
  onMounted(() => {
    const element = sheet.value!
    let last: number | undefined
    function follow({ clientX }: PointerEvent) {
      if (last === undefined) return
      element.scrollTop += clientX - last
      last = clientX
    }
    element.addEventListener('pointerdown', ({ clientX, target }) => {
      const isTurned = getComputedStyle(element).transform !== 'none'
      // on a stave the finger writes
      last = isTurned && !(target as Element).closest('.staff-area') ? clientX : undefined
    })
    element.addEventListener('pointermove', follow)
    element.addEventListener('pointerup', (event) => {
      follow(event)
      last = undefined
    })
    element.addEventListener('pointercancel', () => (last = undefined))
  })
}
