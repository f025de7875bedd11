import type { FastifyRequest } from 'fastify'
import type { Settings } from './settings'

/** Begins every address that the server hands out. */
export const originOf = (request: FastifyRequest, { publicUrl }: Settings): string =>
  publicUrl.replace(/\/$/, '') || `${request.protocol}://${request.host}`
