import type { FastifyInstance } from 'fastify'
import type { IncomingMessage } from 'node:http'
import type { Plugin } from 'vite'
import { inTurn } from '../../src/data/inTurn.ts'

/** Runs `server/` inside Vite's server, on one address with the app; a change to it starts it anew. */
export const devServer = (): Plugin => ({
  name: 'server',
  apply: 'serve',
  async configureServer(vite) {
    const { port } = vite.config.server
    const deskPort = Number(process.env.DESK_PORT ?? port + 1000)
    let server: FastifyInstance & { desk: FastifyInstance }
    const turn = inTurn()
    const load = async () => {
      await server?.close()
      const { createServer, readSettings } = (await vite.ssrLoadModule(
        '/server/app.ts',
      )) as typeof import('../../server/app')
      // Vite has the app as it is now, whatever was built before
      server = await createServer({ ...readSettings(), port, buildDir: '' })
      // what the server has no route for is the app's, and that is Vite's
      server.setNotFoundHandler((request, reply) => {
        reply.hijack()
        ;(request.raw as IncomingMessage & { next(): void }).next()
      })
      await server.ready()
      return server.desk.listen({ host: '127.0.0.1', port: deskPort }).catch((error: Error) => error.message)
    }
    console.log(`the staff's desk: ${await turn(load)}`)
    vite.watcher.on('change', (file) => {
      if (/[\\/](server|src[\\/]data)[\\/]/.test(file))
        turn(load).catch((error) => vite.config.logger.error(String(error)))
    })
    vite.middlewares.use((request, response, next) => server.routing(Object.assign(request, { next }), response))
  },
})
