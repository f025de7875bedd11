// Keeps the app's own built files on the phone, so that it opens without a network. The build puts in front: `FILES`, the
// path of each with the mark of its content, and `NEEDED`, the paths of those that practising needs.

const CACHE = 'used'
const APP = '/index.html'
/** Is kept while the app on the screen is of another build than this worker. */
const OTHER = '/other-build'
/** Earlier workers kept every file there. */
const OLD_CACHE = 'app'
/** A line that answers no sooner counts as none. */
const PATIENCE = 3000 // ms
const STANDSTILL = 15_000 // ms
/** Until then the line belongs to the app, which is starting. */
const REST = 20_000 // ms

const pathOf = (url) => new URL(url).pathname.replace(/\/$/, '/index.html')
const keyOf = (path) => `${path}?${FILES[path]}`
const isPage = (path) => path.endsWith('.html')
const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

// a phone whose store of files fails still has its line
const find = (path) => caches.match(keyOf(path), { cacheName: CACHE }).catch(() => undefined)

async function isOfThisBuild(path, answer) {
  const hash = await crypto.subtle.digest('SHA-256', await answer.clone().arrayBuffer())
  return new DataView(hash).getUint32(0).toString(16) === FILES[path]
}

async function put(path, answer) {
  // the server may have another build by now, whose page would name files that aren't kept
  if (!(await isOfThisBuild(path, answer))) throw new Error(`${path} is of another build`)
  await (await caches.open(CACHE)).put(keyOf(path), answer)
}

async function keepOne(path) {
  if (!(path in FILES) || (await find(path))) return
  // the names of assets change with their content; anything else may be older in the browser's own cache
  const answer = await moving(path, { priority: 'low', cache: path.startsWith('/assets/') ? 'default' : 'no-cache' })
  if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
  if (isPage(path))
    for (const [part] of (await answer.clone().text()).matchAll(/\/assets\/[\w.-]+/g)) await keepOne(part)
  await put(path, answer)
}

let keeping = Promise.resolve()

/** One after the other: the app may need the line, too. Pages come last, so that none opens without its scripts. */
function keep(paths) {
  const inTurn = async () => {
    for (const path of paths.filter((path) => !isPage(path))) await keepOne(path)
    for (const path of paths.filter(isPage)) await keepOne(path)
  }
  keeping = keeping.then(inTurn, inTurn)
  return keeping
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

/** What practising needs, and what was used. Where the line broke, the next page that opens goes on. */
async function keepNeeded(used) {
  await wait(REST)
  await keep([...NEEDED, ...used])
}

async function dropOthers() {
  const wanted = new Set(Object.keys(FILES).map((path) => new URL(keyOf(path), location.origin).href))
  const cache = await caches.open(CACHE)
  await Promise.all((await kept()).filter((url) => !wanted.has(url)).map((url) => cache.delete(url)))
  await caches.delete(OLD_CACHE)
}

/** A line can hang without breaking: what moves no more fails, and can be asked for again. */
async function moving(request, options) {
  const stop = new AbortController()
  let silence
  function listen() {
    clearTimeout(silence)
    silence = setTimeout(() => stop.abort(), STANDSTILL)
  }
  const rest = () => clearTimeout(silence)
  const pass = (piece, out) => {
    listen()
    out.enqueue(piece)
  }
  listen()
  try {
    const answer = await fetch(request, { ...options, signal: stop.signal })
    if (answer.status === 200)
      return new Response(answer.body.pipeThrough(new TransformStream({ transform: pass, flush: rest })), answer)
    rest()
    return answer
  } catch (error) {
    rest()
    throw error
  }
}

/** What is used once stays. */
async function fromPhone(event, path) {
  const found = await find(path)
  if (found) return found
  const answer = await moving(event.request)
  if (answer.status === 200) event.waitUntil(put(path, answer.clone()))
  return answer
}

async function fromNetwork(event, path) {
  const asked = fetch(event.request)
  const answer = await Promise.race([asked, wait(PATIENCE)]).catch(() => undefined)
  // while a build is being published, its files are missing
  if (answer && answer.status < 400) return answer
  return (await find(path)) ?? asked
}

/** A new build shows at once: its page names its files. */
async function appFromNetwork(event) {
  const answer = await fromNetwork(event, APP)
  // the app also looks whether there is a new one
  if (event.request.mode !== 'navigate') return answer
  const note = async () => {
    const cache = await caches.open(CACHE)
    await ((await isOfThisBuild(APP, answer)) ? cache.delete(OTHER) : cache.put(OTHER, new Response()))
  }
  await note().catch(console.warn)
  return answer
}

/** Pictures and the web views of practising are of the same build as the app that shows them. */
async function likeApp(event, path) {
  if (await caches.match(OTHER, { cacheName: CACHE }).catch(() => undefined)) return fromNetwork(event, path)
  return isPage(path) ? ((await find(path)) ?? fromNetwork(event, path)) : fromPhone(event, path)
}

function sourceOf(path) {
  if (path === APP) return appFromNetwork
  if (path.startsWith('/assets/')) return fromPhone
  // other pages open alone, too
  return isPage(path) && !NEEDED.includes(path) ? fromNetwork : likeApp
}

// the first worker starts at once and keeps what it sees. A later one comes with its files, waits until the pages of the
// build before it are closed, and only then drops theirs
addEventListener('install', (event) => event.waitUntil(registration.active && keepNew()))
addEventListener('activate', (event) => event.waitUntil(dropOthers().then(() => clients.claim())))
addEventListener('message', (event) => event.waitUntil(keepNeeded(event.data.map(pathOf))))
addEventListener('fetch', (event) => {
  const path = pathOf(event.request.url)
  const isOwn = new URL(event.request.url).origin === location.origin
  if (event.request.method !== 'GET' || !isOwn || !(path in FILES)) return
  event.respondWith(sourceOf(path)(event, path))
  if (isPage(path)) event.waitUntil(keepNeeded([path]))
})
