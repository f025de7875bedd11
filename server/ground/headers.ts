import type { FastifyInstance } from 'fastify'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isOwnName } from './here'
import type { Settings } from './settings'

type Hosts = Pick<Settings, 'publicUrl' | 'otherHosts'>

/** Scripts that the build has written into the first page: those alone run beside its files. */
function inlineScripts(buildDir: string): string[] {
  const page = join(buildDir, 'index.html')
  if (!existsSync(page)) return []
  return [...readFileSync(page, 'utf8').matchAll(/<script>(.+?)<\/script>/gs)].map(
    ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`,
  )
}

/**
 * What pages may load. Code comes from this address alone; scores are drawn with styles of their own. Pictures, films and
 * services lie here or at the addresses that the settings name: whoever posts a picture that lies with them would learn who
 * looks at it.
 */
function policyWith(scripts: string[], { publicUrl, otherHosts }: Hosts, ownNames = '') {
  const hosts = ["'self'", publicUrl && new URL(publicUrl).origin, otherHosts, ownNames, 'data:', 'blob:']
    .filter(Boolean)
    .join(' ')
  return [
    "default-src 'self'",
    `script-src 'self' 'wasm-unsafe-eval' ${scripts.join(' ')}`,
    // only a script of this address can hand over a worker's text
    "worker-src 'self' blob:",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    `img-src ${hosts}`,
    `media-src ${hosts}`,
    `connect-src ${hosts}`,
    'frame-src *',
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
  ].join('; ')
}

/** A picture is stored with the name by which it came, and at this machine people use either. */
const OWN_NAMES = 'http://localhost:* http://127.0.0.1:*'

/**
 * Headers of every answer. Another site could lay the app, or the desk, under its own buttons, so they stand in no frames
 * but their own. Pages of the web host may: the app shows them, wherever it lies, and they know nobody there.
 */
export function protect(server: FastifyInstance, hosts: Hosts, buildDir = '') {
  const scripts = buildDir ? inlineScripts(buildDir) : []
  const [policyHere, policyElsewhere] = [OWN_NAMES, ''].map((names) => policyWith(scripts, hosts, names))
  server.addHook('onSend', async ({ routeOptions, host }, reply) => {
    reply.headers({ 'x-content-type-options': 'nosniff', 'referrer-policy': 'same-origin' })
    if (!String(reply.getHeader('content-type')).startsWith('text/html')) return
    const policy = isOwnName(host) ? policyHere : policyElsewhere
    // what no route of its own answers is the built app
    const isOfWebHost = buildDir && routeOptions.url !== '/*'
    reply.header('content-security-policy', isOfWebHost ? policy : `${policy}; frame-ancestors 'self'`)
  })
}
