import { createHash } from 'node:crypto'
import { readFile, readdir, writeFile } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import type { Plugin } from 'vite'

const WORKER = 'offline.js'

const REGISTER = `addEventListener('load', () => navigator.serviceWorker?.register('/${WORKER}').catch(console.warn))`

/** Ends the worker that a build left at this address. */
const LEAVE = `
addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(Promise.all([registration.unregister(), caches.delete('app')])))`

/** The path of every built file, with a mark of its content. */
async function marksIn(folder: string): Promise<Record<string, string>> {
  const found = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = found.filter((file) => file.isFile() && !/\.(br|txt)$/.test(file.name))
  const marks = files.map(async ({ parentPath, name }) => {
    const file = join(parentPath, name)
    const hash = createHash('sha256').update(await readFile(file))
    return [`/${relative(folder, file).replaceAll(sep, '/')}`, hash.digest('hex').slice(0, 8)]
  })
  return Object.fromEntries(await Promise.all(marks))
}

/** The built app opens without a network, as a packaged one does. While it is being developed, nothing is kept. */
export const offline = (): Plugin[] => {
  let folder = ''
  return [
    {
      name: 'offline',
      apply: 'build',
      configResolved(config) {
        folder = config.build.outDir
      },
      transformIndexHtml: {
        order: 'post',
        handler: (_html, { path }) =>
          path === '/index.html' ? [{ tag: 'script', children: REGISTER, injectTo: 'body' }] : [],
      },
      writeBundle: {
        // the worker is compressed like every script
        order: 'pre',
        sequential: true,
        async handler() {
          const files = JSON.stringify(await marksIn(folder))
          const worker = await readFile(join(import.meta.dirname, 'worker.js'), 'utf8')
          await writeFile(join(folder, WORKER), `const FILES = ${files}\n${worker}`)
        },
      },
    },
    {
      name: 'not-offline',
      apply: 'serve',
      configureServer({ middlewares }) {
        middlewares.use(`/${WORKER}`, (_request, response) => {
          response.setHeader('content-type', 'text/javascript').end(LEAVE)
        })
      },
    },
  ]
}
