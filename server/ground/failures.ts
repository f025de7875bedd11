import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import { html } from './html'
import { noteFault } from './notes'
import { page, send } from './page'
import { Refusal } from './refusal'

const FAILED = page('暂时打不开', html`<p>请稍后再试。</p>`)

/** How everything but the table service fails. What is wrong here is told here, and nobody else learns of it. */
export function answerFailure(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
  const status = error instanceof Refusal ? 400 : (error.statusCode ?? 500)
  // a line that broke in the middle is no fault
  if (status >= 500 && !reply.raw.destroyed) noteFault(request, error)
  reply.code(status)
  if (request.headers.accept?.includes('text/html')) return send(reply, FAILED)
  return reply.send({ code: '0001', error: status < 500 ? error.message : 'the server has failed' })
}
