// Keeps the app's own built files on the phone, so that it opens without a network. The build puts in front: `FILES`, the
// path of each with the mark of its content, and `NEEDED`, the paths of those that practising needs.

const CACHE = 'app'
/** A line that answers no sooner counts as none. */
const PATIENCE = 3000 // ms
/** Until then the line belongs to the app, which is starting. */
const REST = 20_000 // ms

const pathOf = (url) => new URL(url).pathname.replace(/\/$/, '/index.html')
const keyOf = (path) => `${path}?${FILES[path]}`
const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

async function load(path) {
  // the names of assets change with their content; anything else may be older in the browser's own cache
  const answer = await fetch(path, { priority: 'low', cache: path.startsWith('/assets/') ? 'default' : 'no-cache' })
  if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
  return answer
}

/** One after the other: the app may need the line, too. */
async function keep(paths) {
  const cache = await caches.open(CACHE)
  for (const path of paths)
    if (path in FILES && !(await cache.match(keyOf(path)))) await cache.put(keyOf(path), await load(path))
}

const kept = async () => (await (await caches.open(CACHE)).keys()).map(({ url }) => url)
/** The name of a file in every build. */
const nameOf = (path) => path.replace(/-[\w-]{8}(\.\w+)$/, '$1')

/** Also all that this phone has of the build before: it was used. */
async function keepNew() {
  await wait(REST)
  const used = new Set((await kept()).map((url) => nameOf(pathOf(url))))
  await keep([...NEEDED, ...Object.keys(FILES).filter((path) => used.has(nameOf(path)))])
}

/** What practising needs, and what a page has loaded before this worker was there. */
async function keepNeeded(used) {
  await wait(REST)
  await keep([...NEEDED, ...used.map(pathOf)])
}

async function dropOthers() {
  const wanted = new Set(Object.keys(FILES).map((path) => new URL(keyOf(path), location.origin).href))
  const cache = await caches.open(CACHE)
  await Promise.all((await kept()).filter((url) => !wanted.has(url)).map((url) => cache.delete(url)))
}

/** What is used once stays. */
async function fromPhone(event, path) {
  const found = await caches.match(keyOf(path))
  if (found) return found
  const answer = await fetch(event.request)
  if (answer.status === 200) {
    const copy = answer.clone()
    event.waitUntil(caches.open(CACHE).then((cache) => cache.put(keyOf(path), copy)))
  }
  return answer
}

/** A new build shows at once: its pages name its files. */
async function fromNetwork(event, path) {
  const late = wait(PATIENCE).then(() => undefined)
  const answer = await Promise.race([fetch(event.request), late]).catch(() => undefined)
  return answer && answer.status < 500 ? answer : fromPhone(event, path)
}

// the first worker starts at once and keeps what it sees. A later one comes with its files, waits until the pages of the
// build before it are closed, and only then drops theirs
addEventListener('install', (event) => event.waitUntil(registration.active && keepNew()))
addEventListener('activate', (event) => event.waitUntil(dropOthers().then(() => clients.claim())))
addEventListener('message', (event) => event.waitUntil(keepNeeded(event.data)))
addEventListener('fetch', (event) => {
  const path = pathOf(event.request.url)
  const isOwn = new URL(event.request.url).origin === location.origin
  if (event.request.method !== 'GET' || !isOwn || !(path in FILES)) return
  const newer = registration.installing ?? registration.waiting
  const mayHaveChanged = path.endsWith('.html') || (newer && !path.startsWith('/assets/'))
  const answer = mayHaveChanged ? fromNetwork : fromPhone
  event.respondWith(answer(event, path))
})
