import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { Settings } from './settings'

/** Answers with a page of the build. While the app is being developed, Vite makes it. */
export const builtPage =
  ({ buildDir }: Settings, name: string) =>
  async (request: FastifyRequest, reply: FastifyReply) => {
    const file = join(buildDir, name)
    if (buildDir && existsSync(file)) return reply.type('text/html; charset=utf-8').send(readFileSync(file))
    request.raw.url = `/${name}`
    return reply.callNotFound()
  }
