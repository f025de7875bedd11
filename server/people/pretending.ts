import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { isHere } from '../ground/here'
import type { Settings } from '../ground/settings'

declare module 'fastify' {
  interface FastifyRequest {
    /** Whether they may choose here who they are, and whether they have paid. */
    mayPretend: boolean
  }
}

export const letPretend = (server: FastifyInstance, { whoMayPretend }: Settings) =>
  server.decorateRequest('mayPretend', {
    getter(this: FastifyRequest) {
      return whoMayPretend === 'everybody' || (whoMayPretend === 'here' && isHere(this))
    },
  })

/** For a route that believes whoever asks. */
export const PRETENDING = {
  async onRequest({ mayPretend }: FastifyRequest, reply: FastifyReply) {
    if (!mayPretend) return reply.code(403).send({ code: '0001', error: 'no messenger here' })
  },
}
