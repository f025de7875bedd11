import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { markOf } from './offline'

type Build = Record<string, string>

const FIRST: Build = {
  '/index.html': '<script src="/assets/index-11111111.js">',
  '/assets/index-11111111.js': 'first app',
  '/assets/score-aaaaaaaa.js': 'score',
  '/music.html': '<script src="/assets/score-aaaaaaaa.js"> first',
  '/assets/theory-11111111.js': 'first theory',
  '/theory.html': '<script src="/assets/theory-11111111.js">',
  '/static/click.flac': 'click',
}
const SECOND: Build = {
  '/index.html': '<script src="/assets/index-22222222.js">',
  '/assets/index-22222222.js': 'second app',
  '/assets/score-aaaaaaaa.js': 'score',
  '/music.html': '<script src="/assets/score-aaaaaaaa.js"> second',
  '/assets/theory-22222222.js': 'second theory',
  '/theory.html': '<script src="/assets/theory-22222222.js">',
  '/static/click.flac': 'another click',
}
const neededOf = (build: Build) => Object.keys(build).filter((path) => !path.includes('theory'))

/** A browser's store of answers, its line to a server that has one build, and the workers between them. */
function newPhone() {
  const stored = new Map<string, Map<string, Response>>()
  const phone = { server: FIRST, line: () => {}, hangs: false, isFull: false, active: false }
  const home = 'https://app.test'
  const full = (key: string) => new URL(key, home).href
  const caches = {
    async open(name: string) {
      const cache = stored.get(name) ?? stored.set(name, new Map()).get(name)!
      return {
        keys: async () => [...cache.keys()].map((url) => ({ url })),
        async put(key: string, answer: Response) {
          if (phone.isFull) throw new Error('QuotaExceededError')
          cache.set(full(key), answer)
        },
        delete: async (key: string) => cache.delete(full(key)),
      }
    },
    match: async (key: string, { cacheName = '' }) => stored.get(cacheName)?.get(full(key))?.clone(),
    delete: async (name: string) => stored.delete(name),
  }
  async function fetch(asked: string | { url: string }, { signal }: { signal?: AbortSignal } = {}) {
    phone.line()
    if (phone.hangs) await new Promise((_, reject) => signal?.addEventListener('abort', reject))
    const content = phone.server[new URL(typeof asked === 'string' ? full(asked) : asked.url).pathname]
    return new Response(content ?? '', { status: content === undefined ? 404 : 200 })
  }

  function newWorker(build: Build) {
    const listeners: Record<string, (event: object) => void> = {}
    const marks = Object.fromEntries(Object.entries(build).map(([path, text]) => [path, markOf(Buffer.from(text))]))
    const begin = `const FILES = ${JSON.stringify(marks)}\nconst NEEDED = ${JSON.stringify(neededOf(build))}\n`
    runInNewContext(begin + readFileSync(join(import.meta.dirname, 'worker.js'), 'utf8'), {
      addEventListener: (name: string, listener: (event: object) => void) => void (listeners[name] = listener),
      caches,
      clients: { claim: async () => {} },
      console,
      crypto,
      fetch,
      location: new URL(home),
      registration: {
        get active() {
          return phone.active || null
        },
      },
      Response,
      AbortController,
      clearTimeout,
      setTimeout: (then: () => void, ms: number) => setTimeout(then, ms / 200),
      TransformStream,
      URL,
    })
    /** Resolves when all has ended that the event waits for. */
    async function tell(name: string, about: object = {}) {
      const work: unknown[] = []
      let answer: Promise<Response> | undefined
      const event = {
        ...about,
        waitUntil: (part: unknown) => void work.push(part),
        respondWith: (given: Promise<Response>) => void (answer = given),
      }
      listeners[name]!(event)
      const [text] = await Promise.allSettled([answer?.then(async (given) => given.clone().text())])
      for (const part of work) await Promise.resolve(part).catch(() => {})
      return text.status === 'fulfilled' ? text.value : undefined
    }
    return {
      tell,
      open: (path: string, mode = 'navigate') => tell('fetch', { request: { url: full(path), method: 'GET', mode } }),
      rest: (used: string[] = []) => tell('message', { data: used.map(full) }),
    }
  }
  const cut = () => {
    throw new Error('no line')
  }
  return { phone, newWorker, stored, cut }
}

/** On a phone that has used theory, too. */
async function withFirst() {
  const around = newPhone()
  const worker = around.newWorker(FIRST)
  await worker.tell('install')
  await worker.tell('activate')
  around.phone.active = true
  await worker.rest()
  return { ...around, worker }
}

test('without a line there is what practising needs, and a page that was used, with its scripts', async () => {
  const { worker, phone, cut } = await withFirst()
  await worker.open('/theory.html')
  phone.line = cut
  for (const path of Object.keys(FIRST)) expect(await worker.open(path), path).toBe(FIRST[path])
})

test('a script that hangs fails, and can be asked for again', async () => {
  const { phone, newWorker } = newPhone()
  const worker = newWorker(FIRST)
  phone.hangs = true
  const script = '/assets/theory-11111111.js'
  expect(await worker.open(script, 'cors')).toBe(undefined)
  phone.hangs = false
  expect(await worker.open(script, 'cors')).toBe(FIRST[script])
})

test('a page is kept only when all is there that it needs; the next one that opens goes on', async () => {
  const { phone, newWorker, cut } = newPhone()
  const worker = newWorker(FIRST)
  let left = 2
  phone.line = () => left-- > 0 || cut()
  await worker.rest()
  expect(await worker.open('/index.html'), 'a phone without a line tells so, an empty page tells nothing').toBe(
    undefined,
  )
  phone.line = () => {}
  await worker.open('/index.html')
  phone.line = cut
  for (const path of neededOf(FIRST)) expect(await worker.open(path), path).toBe(FIRST[path])
})

test('what another build has put in the place of a file is shown, but not kept', async () => {
  const { phone, newWorker, cut } = newPhone()
  const worker = newWorker(FIRST)
  await worker.open('/assets/index-11111111.js')
  phone.server = SECOND
  expect(await worker.open('/static/click.flac')).toBe('another click')
  await worker.rest()
  expect(await worker.open('/index.html')).toBe(SECOND['/index.html'])
  phone.line = cut
  expect(await worker.open('/static/click.flac')).toBe(undefined)
  expect(await worker.open('/index.html')).toBe(undefined)
})

test('a new build takes over whole, with what was used of the old one', async () => {
  const { worker, phone, newWorker, cut } = await withFirst()
  await worker.open('/theory.html')
  phone.server = SECOND
  const next = newWorker(SECOND)
  await next.tell('install')
  phone.line = cut
  for (const path of Object.keys(FIRST)) expect(await worker.open(path), `before: ${path}`).toBe(FIRST[path])
  await next.tell('activate')
  for (const path of Object.keys(SECOND)) expect(await next.open(path), `after: ${path}`).toBe(SECOND[path])
})

test('an app that is open keeps its own score page when a new build is published; the new app has the new one', async () => {
  const { worker, phone } = await withFirst()
  await worker.open('/index.html')
  phone.server = SECOND
  const ofOneBuild = ['/music.html', '/static/click.flac']
  expect(await worker.open('/index.html', 'cors'), 'it looks for a new build').toBe(SECOND['/index.html'])
  for (const path of ofOneBuild) expect(await worker.open(path), path).toBe(FIRST[path])
  await worker.open('/index.html')
  for (const path of ofOneBuild) expect(await worker.open(path), path).toBe(SECOND[path])
  phone.server = FIRST
  await worker.open('/index.html')
  phone.server = SECOND
  for (const path of ofOneBuild) expect(await worker.open(path), path).toBe(FIRST[path])
})

test('what earlier workers kept goes, and is not taken for used', async () => {
  const { phone, newWorker, stored, cut } = newPhone()
  const old = new Map(Object.entries(FIRST).map(([path, text]) => [`https://app.test${path}?1`, new Response(text)]))
  stored.set('app', old)
  phone.active = true
  phone.server = SECOND
  const worker = newWorker(SECOND)
  await worker.tell('install')
  await worker.tell('activate')
  expect([...stored.keys()]).toEqual(['used'])
  phone.line = cut
  for (const path of neededOf(SECOND)) expect(await worker.open(path), path).toBe(SECOND[path])
  expect(await worker.open('/theory.html')).toBe(undefined)
})

test('a full phone still gets its answers', async () => {
  const { phone, newWorker } = newPhone()
  phone.isFull = true
  const worker = newWorker(FIRST)
  for (const path of Object.keys(FIRST)) expect(await worker.open(path), path).toBe(FIRST[path])
})

test('while a build is being published, the kept page answers', async () => {
  const { worker, phone } = await withFirst()
  phone.server = {}
  expect(await worker.open('/index.html')).toBe(FIRST['/index.html'])
})
