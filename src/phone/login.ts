import type { PhoneSettings } from './settings'
import type { Storage } from './storage/contract'

/** Pages of the makers' servers run in frames here. They ask who is signed in, since browsers keep cookies from them. */
export function tellLogin(storage: Storage, { webHost, roomAddress }: PhoneSettings) {
  const origins = [webHost, roomAddress].map((address) => new URL(address, location.href).origin)
  window.addEventListener('message', ({ source, origin, data }) => {
    if (data !== 'login?' || !origins.includes(origin)) return
    source?.postMessage({ login: storage.get('SESSION_TOKEN') ?? '' }, { targetOrigin: origin })
  })
}
