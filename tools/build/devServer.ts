import type { FastifyInstance } from 'fastify'
import type { IncomingMessage } from 'node:http'
import type { Plugin } from 'vite'

/** Runs `server/` inside Vite's server, on one address with the app; a change to it starts it anew. */
export const devServer = (): Plugin => ({
  name: 'server',
  apply: 'serve',
  async configureServer(vite) {
    let server: FastifyInstance
    const load = async () => {
      await server?.close()
      const { createServer, readSettings } = (await vite.ssrLoadModule(
        '/server/app.ts',
      )) as typeof import('../../server/app')
      // Vite has the app as it is now, whatever was built before
      server = await createServer({ ...readSettings(), buildDir: '' })
      // what the server has no route for is the app's, and that is Vite's
      server.setNotFoundHandler((request, reply) => {
        reply.hijack()
        ;(request.raw as IncomingMessage & { next(): void }).next()
      })
      await server.ready()
    }
    await load()
    vite.watcher.on('change', (file) => {
      if (/[\\/](server|src[\\/]data)[\\/]/.test(file)) load().catch((error) => vite.config.logger.error(String(error)))
    })
    vite.middlewares.use((request, response, next) => server.routing(Object.assign(request, { next }), response))
  },
})
