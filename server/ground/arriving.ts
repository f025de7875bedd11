import type { FastifyInstance, FastifyRequest } from 'fastify'
import { MINUTE } from '../../src/data/durations'
import { limitOf, placeOf } from './limits'
import { Refusal } from './refusal'

declare module 'fastify' {
  interface FastifyRequest {
    /** Of its JSON, in characters. */
    size: number
  }
}

/** Of one address: a whole school may lie behind it. */
const MOST_HELD = 200 * 1024 * 1024
/** In ms, likewise. A megabyte takes about ten, but one of brackets a hundred. */
const MOST_READ = 3000
/** Whoever fills all that keeps nobody beside them from signing in. */
const SMALL = 20 * 1024

/**
 * A request lies in the memory until all of it is there, and its line may be as slow as it likes; everybody waits while it is
 * read then. Nobody has proven yet who they are. Uploads go straight to the disk.
 */
export function takeBodies(server: FastifyInstance) {
  const held = new Map<string, number>()
  const read = limitOf(MOST_READ, MINUTE)
  const check = ({ ip }: FastifyRequest, size: number) => {
    const who = placeOf(ip)
    if (size > SMALL && (held.get(who)! > MOST_HELD || read.isReached(who)))
      throw new Refusal(10007, 'too much at once')
  }

  server.addHook('onRequest', async (request, reply) => {
    const { headers, ip, routeOptions } = request
    const { 'content-length': length, 'transfer-encoding': isInPieces, 'content-type': type = '' } = headers
    const size = isInPieces ? routeOptions.bodyLimit! : Number(length ?? 0)
    if (!size || type.startsWith('multipart/')) return
    const who = placeOf(ip)
    const hold = (more: number) => {
      const sum = (held.get(who) ?? 0) + more
      if (sum) held.set(who, sum)
      else held.delete(who)
    }
    hold(size)
    reply.raw.once('close', () => hold(-size))
    check(request, size)
  })

  server.decorateRequest('size', 0)
  // calls without a body name its type all the same
  server.addContentTypeParser(
    'application/json',
    { parseAs: 'string' },
    async (request: FastifyRequest, body: string) => {
      request.size = body.length
      // others of theirs were read since it began
      check(request, body.length)
      const begun = performance.now()
      try {
        return body ? JSON.parse(body) : undefined
      } catch {
        throw new Refusal(107, 'no JSON')
      } finally {
        read.add(placeOf(request.ip), performance.now() - begun)
      }
    },
  )
}
