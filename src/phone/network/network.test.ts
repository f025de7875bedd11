/*
 * Runs the real network functions against a small HTTP server on this machine, so that sending,
 * receiving and failing go through actual sockets. Each path of `routes` plays one kind of server:
 * one echoes what it was asked, others answer with an error status, stand still or break off half
 * way. Downloads go into files kept in memory, and the tests read them back to see what a transfer
 * left there. Server and files are shared by all tests; the clock and `bench.network` are put back
 * after each.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { bench } from '../bench'
import { memoryFiles } from '../files/memory'
import { networkFor } from './network'

const { files } = memoryFiles()
const { request, download } = networkFor(files)

type Answer = (asked: IncomingMessage, answer: ServerResponse) => void
const routes: Record<string, Answer> = {
  async '/echo'(asked, answer) {
    // Hands back what arrived over the wire, so a test compares what the server saw and not what
    // the client meant to send.
    const { method, headers, url } = asked
    const query = Object.fromEntries(new URL(url!, 'http://x').searchParams)
    answer.end(
      JSON.stringify({ method, type: headers['content-type'], token: headers.token, query, body: await text(asked) }),
    )
  },
  '/text': (_, answer) => answer.writeHead(500).end('no JSON'),
  '/bytes': (_, answer) => answer.end(Buffer.from([0, 255, 128])),
  '/none': (_, answer) => answer.writeHead(404).end('{"error":"none"}'),
  '/sign-in': (_, answer) => answer.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end('<html>'),
  '/gateway': (_, answer) => answer.writeHead(200, { 'content-type': 'application/json' }).end('{"code":502}'),
  '/silent': () => {},
  '/half': (_, answer) => answer.writeHead(200, { 'content-length': 8 }).write('half'),
  '/slow'(_, answer) {
    // Promises 8 bytes and sends 4, then the other 4 after 200 ms: long enough to see two steps of
    // progress or to abort between them.
    answer.writeHead(200, { 'content-length': 8 }).write('half')
    setTimeout(() => answer.end('full'), 200)
  },
  '/broken'(_, answer) {
    answer.writeHead(200, { 'content-length': 8 }).write('half')
    setTimeout(() => answer.destroy(), 20)
  },
}
/**
 * 128 KiB of headers, as the long GET below needs more than Node's usual 16 KiB: 4,500 characters
 * of three bytes each, written as "%XX", make 40,500 characters of address.
 */
const server = createServer({ maxHeaderSize: 1 << 17 }, (asked, answer) =>
  routes[asked.url!.split('?')[0]!]!(asked, answer),
)
let host = ''
beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => {
  // `/silent` and `/half` never end their answers, so their connections are cut instead of waited
  // for.
  server.closeAllConnections()
  server.close()
})
afterEach(() => {
  vi.useRealTimers()
  bench.network = undefined
})

it('sends the data of a GET in the query, intact', async () => {
  const where = JSON.stringify({ name: '"第一课" 100% & it\'s a+b=c #1?', long: '音'.repeat(4_500) })
  const data = reactive({ where, limit: 20, flag: false, skip: undefined })
  const { data: seen } = await request({ url: `${host}/echo?old=1#part`, data, headers: { token: 'abc' } })
  // Numbers and booleans arrive as texts, and the query that the address already had (`old=1`)
  // stays beside the new one.
  expect(seen).toMatchObject({ token: 'abc', query: { old: '1', where, limit: '20', flag: 'false' } })
  expect(seen).not.toHaveProperty('query.skip')
})

it.each([
  ['JSON', { data: { a: [1, '二'] } }, 'application/json', '{"a":[1,"二"]}'],
  ['a form', { data: { url: 'a b&c', n: 1 }, send: 'form' }, 'application/x-www-form-urlencoded', 'url=a%20b%26c&n=1'],
  ['a type of its own', { data: {}, headers: { 'Content-Type': 'text/plain' } }, 'text/plain', '{}'],
  ['nothing', {}, undefined, ''],
] as const)('sends other methods with %s', async (_case, options, type, body) => {
  const { data } = await request({ url: `${host}/echo`, method: 'POST', ...options })
  expect(data).toEqual({ method: 'POST', type, query: {}, body })
})

it('resolves with every status, as JSON, text or bytes', async () => {
  expect(await request({ url: `${host}/none` })).toEqual({ status: 404, data: { error: 'none' } })
  expect(await request({ url: `${host}/text` })).toEqual({ status: 500, data: 'no JSON' })
  const { data } = await request({ url: `${host}/bytes`, receive: 'bytes' })
  expect([...new Uint8Array(data as ArrayBuffer)]).toEqual([0, 255, 128])
})

it.each([
  ['a time-out', () => request({ url: `${host}/silent`, timeout: 30 })],
  ['no server', () => request({ url: 'http://127.0.0.1:1/' })],
  ['a malformed address', () => request({ url: 'http://' })],
  ['no connection', () => ((bench.network = 'off'), request({ url: `${host}/echo` }))],
])('rejects on %s', async (_case, call) => {
  await expect(call()).rejects.toMatchObject({ code: 'failed' })
})

it('downloads into a file and tells the progress', async () => {
  const seen: unknown[] = []
  // The second half comes after 200 ms, past the 100 of `answerWithin`: that limit must not count
  // once the answer has begun.
  const { finished } = download(`${host}/slow`, '_doc/new/x', { answerWithin: 100, onProgress: (p) => seen.push(p) })
  expect(await finished).toEqual({ status: 200 })
  expect(await files.readText('_doc/new/x')).toBe('halffull')
  expect(seen).toEqual([
    { done: 4, total: 8 },
    { done: 8, total: 8 },
  ])
})

it.each([
  ['another status', 404, () => download(`${host}/none`, '_doc/x')],
  ['the page of a network that asks to sign in', 511, () => download(`${host}/sign-in`, '_doc/x')],
  ['the answer of a gateway', 511, () => download(`${host}/gateway`, '_doc/x')],
  ['a lost connection', 0, () => download(`${host}/broken`, '_doc/x')],
  ['a malformed address', 0, () => download('http://', '_doc/x')],
  ['no answer in time', 0, () => download(`${host}/silent`, '_doc/x', { answerWithin: 30 })],
  ['no connection', 0, () => ((bench.network = 'off'), download(`${host}/slow`, '_doc/x'))],
  [
    'a transfer that stands still',
    0,
    () => {
      // The clock is faked before the download starts, so that its timers are made on it. The
      // first 4 bytes then move it on by a minute, with nothing more to come.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
      return download(`${host}/half`, '_doc/x', { answerWithin: 0, onProgress: () => vi.advanceTimersByTime(60_000) })
    },
  ],
  [
    'an abort on the way',
    0,
    () => {
      // The callback may name `transfer` because progress comes only after `download` has
      // returned.
      const transfer = download(`${host}/slow`, '_doc/x', { onProgress: () => transfer.abort() })
      return transfer
    },
  ],
])('leaves the old file alone and settles on %s', async (_case, status, start) => {
  await files.write('_doc/x', 'old')
  expect(await start().finished).toEqual({ status })
  expect(await files.readText('_doc/x')).toBe('old')
})
