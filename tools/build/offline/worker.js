// Keeps the app's own built files on the phone, so that it opens without a network. The build puts `FILES` in front: the
// path of each with the mark of its content.

const CACHE = 'app'
/** A line that answers no sooner counts as none. */
const PATIENCE = 3000 // ms
/** Most of the line belongs to the app, which is starting meanwhile. */
const AT_ONCE = 3

const keyOf = (path) => `${path}?${FILES[path]}`
const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

async function keep(path) {
  const cache = await caches.open(CACHE)
  if (await cache.match(keyOf(path))) return
  // the names of assets change with their content; anything else may be older in the browser's own cache
  const answer = await fetch(path, { priority: 'low', cache: path.startsWith('/assets/') ? 'default' : 'no-cache' })
  if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
  await cache.put(keyOf(path), answer)
}

async function keepAll() {
  const missing = Object.keys(FILES)
  const work = async () => {
    while (missing.length) await keep(missing.pop())
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
}

async function dropOthers() {
  const cache = await caches.open(CACHE)
  const wanted = new Set(Object.keys(FILES).map((path) => new URL(keyOf(path), location.origin).href))
  const kept = await cache.keys()
  await Promise.all(kept.filter(({ url }) => !wanted.has(url)).map((request) => cache.delete(request)))
}

async function fromPhone(request, path) {
  return (await caches.match(keyOf(path))) ?? fetch(request)
}

/** A new build shows at once: its pages name its files. */
async function fromNetwork(request, path) {
  const late = wait(PATIENCE).then(() => undefined)
  const answer = await Promise.race([fetch(request), late]).catch(() => undefined)
  return answer && answer.status < 500 ? answer : fromPhone(request, path)
}

// a worker waits until the pages of the build before it are closed, and only then drops their files
addEventListener('install', (event) => event.waitUntil(keepAll()))
addEventListener('activate', (event) => event.waitUntil(dropOthers().then(() => clients.claim())))
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  const path = pathname.replace(/\/$/, '/index.html')
  if (event.request.method !== 'GET' || origin !== location.origin || !(path in FILES)) return
  const newer = registration.installing ?? registration.waiting
  const mayHaveChanged = path.endsWith('.html') || (newer && !path.startsWith('/assets/'))
  const answer = mayHaveChanged ? fromNetwork : fromPhone
  event.respondWith(answer(event.request, path))
})
