import staticFiles from '@fastify/static'
import Fastify, { type FastifyInstance } from 'fastify'
import { existsSync, mkdirSync } from 'node:fs'
import { relative, resolve } from 'node:path'
import { backendRoutes } from './backend/routes'
import { openStore } from './backend/store'
import { fileRoutes } from './files/routes'
import { messengerRoutes } from './messenger/routes'
import { pageRoutes } from './pages/routes'
import { scoreRoutes } from './scores/routes'
import { seed } from './seed/seed'
import type { Settings } from './settings'

export { readSettings } from './settings'

/** The stand-ins for every outside service, and the built app, behind one address. */
export async function createServer(settings: Settings): Promise<FastifyInstance> {
  mkdirSync(settings.dataDir, { recursive: true })
  const server = Fastify({
    // conditions travel in addresses
    http: { maxHeaderSize: 64 * 1024 },
    bodyLimit: 16 * 1024 * 1024,
    // https ends at a proxy on this machine, which tells the address that the browser knows
    trustProxy: 'loopback',
    // every value is a text, also of a name that comes twice
    routerOptions: { querystringParser: (text) => Object.fromEntries(new URLSearchParams(text)) },
    forceCloseConnections: true,
  })
  // a packaged app has an address of its own
  server.addHook('onRequest', async (request, reply) => {
    reply.headers({
      'access-control-allow-origin': '*',
      'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '*',
      'access-control-allow-methods': 'GET, POST, PUT, DELETE',
      'access-control-max-age': '600',
    })
    if (request.method === 'OPTIONS') return reply.code(204).send()
  })

  const store = openStore(settings)
  await seed(store, settings)
  server.addHook('onClose', async () => store.close())

  await server.register(backendRoutes, { store, settings })
  await server.register(fileRoutes, { settings })
  await server.register(scoreRoutes, { settings })
  await server.register(messengerRoutes, { store, settings })
  await server.register(pageRoutes, { store, settings })
  if (existsSync(settings.buildDir)) {
    const root = resolve(settings.buildDir)
    await server.register(staticFiles, {
      root,
      preCompressed: true,
      cacheControl: false,
      setHeaders: (reply, path) => reply.header('cache-control', cachingOf(relative(root, path))),
    })
  }
  return server
}

/** A page names the scripts of its own build, whose names change with them. */
function cachingOf(file: string): string {
  if (file.startsWith('assets')) return 'public, max-age=31536000, immutable'
  return file.startsWith('static') ? 'public, max-age=3600' : 'no-cache'
}
