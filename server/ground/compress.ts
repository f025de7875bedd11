import type { FastifyInstance } from 'fastify'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const compressed = promisify(gzip)

/** Below that it all fits into one packet anyway. */
const WORTH_IT = 1000

/**
 * Rows repeat the names of their columns: a twentieth is left of a long list. Texts alone are compressed here; the built
 * files lie there compressed, and pictures and films are already.
 */
export function compressTexts(server: FastifyInstance) {
  server.addHook('onSend', async ({ headers }, reply, answer) => {
    if (typeof answer !== 'string' || answer.length < WORTH_IT) return answer
    reply.header('vary', 'accept-encoding')
    if (!/\bgzip\b(?!\s*;\s*q=0(\.0*)?\s*(,|$))/.test(String(headers['accept-encoding']))) return answer
    reply.removeHeader('content-length').header('content-encoding', 'gzip')
    return compressed(answer)
  })
}
