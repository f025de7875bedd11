import { createApp, type App } from 'vue'
import { bench } from './bench'

// after a reload the old document can hold the lock for a moment longer
const PATIENCE = 500

/**
 * Makes this document the one owner of the phone, for as long as it lives: the database allows one connection. Where
 * another has it, says so, touches nothing, and goes on once the other is closed. An address without https stays with
 * the notice: browsers keep locks, files and the microphone from it.
 */
export function claimPhone(): Promise<void> {
  let mine = false
  let notice: App | undefined
  const waiting = setTimeout(async () => {
    const { default: CannotOpen } = await import('./CannotOpen.vue')
    if (mine) return
    notice = createApp(CannotOpen)
    notice.mount('#app')
  }, PATIENCE)

  return new Promise((claimed) => {
    if (!isSecureContext) return
    void navigator.locks.request(['phone', bench.phone].filter(Boolean).join(' '), () => {
      mine = true
      clearTimeout(waiting)
      notice?.unmount()
      claimed()
      return new Promise(() => {})
    })
  })
}
