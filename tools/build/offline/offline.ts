import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { readFile, readdir, writeFile } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import type { Plugin, Rolldown } from 'vite'

const WORKER = 'offline.js'

/** The first visit has loaded its files before the worker runs. The page names them, so that they are kept, too. */
const REGISTER = `
if (!navigator.serviceWorker?.controller) navigator.serviceWorker?.ready.then(({ active }) =>
  active.postMessage(performance.getEntriesByType('resource').map(({ name }) => name)))
addEventListener('load', () => navigator.serviceWorker?.register('/${WORKER}').catch(console.warn))`

/** Ends the worker that a build left at this address. */
const LEAVE = `
addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(Promise.all([
  registration.unregister(),
  caches.keys().then((names) => Promise.all(names.map((name) => caches.delete(name)))),
])))`

/** Where practising begins: the app, its pages for it, the score and the tools. */
const PRACTICE = [
  /^index\.html$/,
  /^hybrid\/html\/pages\/(music|metronome|tuner|noiseDetect)\/index\.html$/,
  /\/src\/pages\/music\/.+\.vue$/,
]
/** Pictures and clicks whose names are put together. */
const COMPOSED = /^\/static\/(metronome\/|svg\/(banners|empty|instruments)\/|sounds\/Metro_)/
/** Names every page there is. */
const PAGE_TABLE = /\/src\/app\/app\.ts$/

/** The paths of what practising asks for: every built file names those that it may load. */
function neededToPractise(bundle: Rolldown.OutputBundle, folder: string) {
  const homeOf = (file: Rolldown.OutputBundle[string]) =>
    (file.type === 'chunk' && file.facadeModuleId) || file.fileName
  const begins = Object.values(bundle).filter((file) => PRACTICE.some((place) => place.test(homeOf(file))))
  const needed = new Set(begins.map(({ fileName }) => fileName))
  for (const name of needed) {
    const file = bundle[name]
    if (!file || !/\.(js|css|html)$/.test(name)) continue
    const text = file.type === 'chunk' ? file.code : String(file.source)
    for (const [picture] of text.matchAll(/static\/[\w/.-]+\.\w+/g))
      if (existsSync(join(folder, picture))) needed.add(picture)
    // those who load a script name its styles
    if (file.type === 'chunk') for (const style of file.viteMetadata?.importedCss ?? []) needed.add(style)
    if (PAGE_TABLE.test(homeOf(file))) continue
    for (const [part] of text.matchAll(/[\w.-]+-[\w-]{8}\.\w+/g))
      if (bundle[`assets/${part}`]) needed.add(`assets/${part}`)
  }
  return [...needed].map((name) => `/${name}`)
}

/** The worker finds the same in what the server sends. */
export const markOf = (content: Buffer) => createHash('sha256').update(content).digest().readUInt32BE().toString(16)

/** The path of every built file, with a mark of its content. */
async function marksIn(folder: string): Promise<Record<string, string>> {
  const found = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = found.filter((file) => file.isFile() && !/\.(br|txt)$/.test(file.name))
  const marks = files.map(async ({ parentPath, name }) => {
    const file = join(parentPath, name)
    return [`/${relative(folder, file).replaceAll(sep, '/')}`, markOf(await readFile(file))]
  })
  return Object.fromEntries(await Promise.all(marks))
}

/**
 * The built app opens without a network, as a packaged one does: with all that practising needs, and whatever else was
 * used before. While it is being developed, nothing is kept.
 */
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
        async handler(_options, bundle) {
          const marks = await marksIn(folder)
          const composed = Object.keys(marks).filter((path) => COMPOSED.test(path))
          const needed = [...new Set([...neededToPractise(bundle, folder), ...composed])]
          const worker = await readFile(join(import.meta.dirname, 'worker.js'), 'utf8')
          await writeFile(
            join(folder, WORKER),
            `const FILES = ${JSON.stringify(marks)}\nconst NEEDED = ${JSON.stringify(needed)}\n${worker}`,
          )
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
