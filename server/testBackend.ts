import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from './app'
import { readSettings } from './ground/settings'

interface Call {
  query?: Record<string, unknown>
  body?: unknown
  token?: string
}

/** The stand-in on a port of its own, unless an address names a running backend: "https://…/1/". */
export async function startBackend(address?: string) {
  const dataDir = mkdtempSync(join(tmpdir(), 'backend-'))
  const server = address ? undefined : await createServer({ ...readSettings({}), dataDir, buildDir: '' })
  // the rules for visitors have tests of their own
  const base = address ?? `${await server!.desk.listen({ port: 0, host: '127.0.0.1' })}/desk/1/`
  const headers = {
    'content-type': 'application/json',
    'x-bmob-application-id': process.env.VITE_DEBUG_APP_ID ?? '',
    'x-bmob-rest-api-key': process.env.VITE_DEBUG_REST_KEY ?? '',
  }
  return {
    async call(method: string, path: string, { query = {}, body, token = '' }: Call = {}) {
      const texts = Object.entries(query).map(([name, value]) => [
        name,
        typeof value === 'object' ? JSON.stringify(value) : String(value),
      ])
      const response = await fetch(`${base}${path}?${new URLSearchParams(texts)}`, {
        method,
        headers: { ...headers, 'x-bmob-session-token': token },
        body: body === undefined ? undefined : JSON.stringify(body),
      })
      return { status: response.status, ...(await response.json()) }
    },
    async close() {
      await server?.close()
      rmSync(dataDir, { recursive: true })
    },
  }
}
