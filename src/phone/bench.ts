/** The developer's switches. They stand in the address (`?device=iphone`) and are kept for the tab. */
export interface Bench {
  /** System, model, sizes, status bar; a change reloads the app. */
  device?: 'android' | 'iphone' | 'ipad'
  /** A name: a separate phone with its own keys, files and database; a change reloads the app. */
  phone?: string
  /** Address of a sound file heard, and permitted, as the microphone. */
  microphone?: string
  /** Whether the messenger is installed. */
  messenger?: 'on' | 'off'
  /** `off`: request, download and upload fail; the app's own files still load. */
  network?: 'on' | 'off'
}

declare global {
  interface Window {
    bench?: { set(switches: Bench): void }
  }
}

const NAMES = ['device', 'phone', 'microphone', 'messenger', 'network'] as const
const KEPT = 'bench'
const switches: Record<string, string | undefined> = {}

/** The switches as they stand now. A release build has none. */
export const bench = switches as Bench

function change(changes: Record<string, string | undefined>) {
  Object.assign(switches, changes)
  sessionStorage.setItem(KEPT, JSON.stringify(switches))
}

/** Reads the switches in the app's own document. */
export function startBench() {
  if (import.meta.env.MODE === 'release') return
  const address = new URLSearchParams(location.search)
  const kept = JSON.parse(sessionStorage.getItem(KEPT) ?? '{}') as Record<string, string | undefined>
  change(Object.fromEntries(NAMES.map((name) => [name, address.get(name) ?? kept[name]])))
  window.bench = {
    set(changes) {
      const { device, phone } = bench
      change({ ...changes })
      if (bench.device === device && bench.phone === phone) return
      const next = new URL(location.href)
      next.search = ''
      history.replaceState(null, '', next)
      location.reload()
    },
  }
}
