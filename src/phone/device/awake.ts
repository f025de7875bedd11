import type { Scope } from '../scope'

const wanted = new Set<Scope>()
let lock: WakeLockSentinel | undefined
let adjusted = Promise.resolve()

/** The screen stays on while any document wants it. */
export function keepAwake(scope: Scope, on: boolean) {
  if (!on) wanted.delete(scope)
  else if (!wanted.has(scope) && !scope.ended.aborted) {
    wanted.add(scope)
    scope.ended.addEventListener('abort', () => keepAwake(scope, false), { once: true })
  }
  renew()
}

const renew = () => void (adjusted = adjusted.then(adjust))

async function adjust() {
  try {
    if (!wanted.size) await lock?.release()
    // the browser takes the lock away whenever the app goes to the background
    else if (!document.hidden && (!lock || lock.released)) lock = await navigator.wakeLock?.request('screen')
  } catch {
    // the battery is low: the screen may sleep
  }
}

globalThis.document?.addEventListener('visibilitychange', renew)
