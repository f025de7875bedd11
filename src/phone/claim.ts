import { createApp, type App } from 'vue'
import { ownName } from './bench'
import CannotOpen from './CannotOpen.vue'

// after a reload the old document can hold the lock for a moment longer
const PATIENCE = 500

/**
 * Makes this document the one owner of the phone, for as long as it lives: the database allows one connection. Where
 * another has it, says so, touches nothing, and goes on once the other is closed. An address without https stays with
 * the notice: browsers keep locks, files and the microphone from it.
 */
export function claimPhone(): Promise<void> {
  const hasLocks = 'locks' in navigator
  let notice: App | undefined
  const waiting = setTimeout(() => {
    notice = createApp(CannotOpen, { reason: isSecureContext && !hasLocks ? 'old' : undefined })
    notice.mount('#app')
  }, PATIENCE)

  return new Promise((claimed) => {
    if (!hasLocks) return
    void navigator.locks.request(ownName('phone'), () => {
      clearTimeout(waiting)
      notice?.unmount()
      claimed()
      return new Promise(() => {})
    })
  })
}
