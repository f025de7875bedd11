import { createApp, shallowRef } from 'vue'

/** All are drawn at the top but `transform-center`, which is for a page that is shown turned to landscape. */
export type ToastPosition = 'bottom' | 'center' | 'top' | 'transform-center'

export const toast = shallowRef<{ text: string; position: ToastPosition }>()
export const loading = shallowRef<{ text: string; isTurned: boolean }>()

let boxes: Promise<unknown> | undefined

async function createBoxes() {
  const { default: Messages } = await import('./Messages.vue')
  createApp(Messages).mount(document.body.appendChild(document.createElement('div')))
}

/** For pages that may have something to say when their line is gone. */
export function prepareMessages() {
  boxes ??= createBoxes().catch(() => (boxes = undefined)) // the next message tries again
}

/** Shows a short message. While one is there, another is dropped. */
export function $toast(text: string, position: ToastPosition = 'bottom', duration = 1000) {
  if (toast.value) return
  prepareMessages()
  toast.value = { text, position }
  setTimeout(() => (toast.value = undefined), duration)
}

/** A box over the whole page, which takes no touches meanwhile. */
export const $loading = {
  open(text: string, variant?: 'transform-90') {
    prepareMessages()
    loading.value ??= { text, isTurned: variant === 'transform-90' }
  },
  close() {
    loading.value = undefined
  },
}
