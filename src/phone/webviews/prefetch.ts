const begun = new Set<string>()

/** Brings a page with its scripts and styles into the browser's cache. `<link rel="prefetch">` is unknown to Safari. */
export async function prefetch(address: string) {
  if (begun.has(address)) return
  begun.add(address)
  try {
    const page = new DOMParser().parseFromString(await (await load(address)).text(), 'text/html')
    const parts = page.querySelectorAll('script[src], link[rel$="preload"], link[rel="stylesheet"]')
    await Promise.all(
      [...parts].map((part) => load(new URL(part.getAttribute('src') ?? part.getAttribute('href')!, address).href)),
    )
  } catch {
    begun.delete(address) // offline: the next call tries again
  }
}

const load = (address: string) => fetch(address, { priority: 'low' })
