/*
 * Sends one request and resolves with its status and its data as JSON, text or bytes. The data of
 * a GET goes into the query; for other methods `bodyOf` makes a body and its type. A status such
 * as 404 is an answer like any other, while a lost connection or a time-out rejects with `failed`.
 */
import { phoneError } from '../error'
import { send } from './connection'
import type { Request, RequestOptions } from './contract'

const texts = (data: object) =>
  Object.entries(data)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => [name, String(value)])

/** "%20" for a blank: not every server takes a "+" for one. */
const encoded = (data: object) => new URLSearchParams(texts(data)).toString().replaceAll('+', '%20')

/**
 * The query has to stand before the hash: `/echo?old=1#part` with `{ limit: 20 }` becomes
 * `/echo?old=1&limit=20#part`.
 */
function withQuery(url: string, data: object) {
  const [address, hash] = url.split('#')
  const query = encoded(data)
  return query ? `${address}${address!.includes('?') ? '&' : '?'}${query}${hash ? `#${hash}` : ''}` : url
}

function bodyOf({ data, send }: RequestOptions): { body?: string | Blob; type?: string } {
  if (!data) return {}
  if (send === 'bytes') return { body: data as Blob, type: 'application/octet-stream' }
  return send === 'form'
    ? { body: encoded(data), type: 'application/x-www-form-urlencoded' }
    : { body: JSON.stringify(data), type: 'application/json' }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

export const request: Request = async (options) => {
  const { url, method = 'GET', data, timeout = 60_000, receive, outlives: keepalive } = options
  const inQuery = method === 'GET'
  const { body, type } = inQuery ? {} : bodyOf(options)
  try {
    const headers = new Headers(type ? { 'content-type': type } : {})
    // `set` ignores case and replaces, so a caller's `Content-Type` takes the place of the one
    // from `bodyOf`.
    for (const [name, value] of Object.entries(options.headers ?? {})) headers.set(name, value)
    const signal = timeout ? AbortSignal.timeout(timeout) : undefined
    const answer = await send(inQuery && data ? withQuery(url, data) : url, {
      method,
      headers,
      body,
      signal,
      keepalive,
    })
    return {
      status: answer.status,
      data: receive === 'bytes' ? await answer.arrayBuffer() : parsed(await answer.text()),
    }
  } catch (error) {
    throw phoneError('failed', `${method} ${url}: ${(error as Error).message}`)
  }
}
