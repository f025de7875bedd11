import { bench } from '../bench'

/** Throws while the developer's switch says that there is no connection. */
export function needConnection() {
  if (bench.network === 'off') throw new Error('no connection')
}

/** `fetch` past the browser's cache: the app keeps its own copies, and an old list of versions would hold updates back. */
export async function send(url: string | URL, options: RequestInit): Promise<Response> {
  needConnection()
  return fetch(url, { cache: 'no-store', ...options })
}
