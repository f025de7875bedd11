import type { FastifyRequest } from 'fastify'
import type { Settings } from './settings'

/** Begins every address that the server hands out. */
export const originOf = (request: FastifyRequest, { publicUrl }: Settings): string =>
  publicUrl.replace(/\/$/, '') || `${request.protocol}://${request.host}`

/** The app's address as this machine reaches it. */
export const appAddress = ({ publicUrl, host, port }: Settings): string =>
  publicUrl || `http://${/^0\.|:/.test(host) ? '127.0.0.1' : host}:${port}`
