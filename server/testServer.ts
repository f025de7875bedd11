import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { createServer, readSettings } from './app'
import { openStore } from './backend/store'

/** A server for one file of tests, with the example people, and the store behind it. */
export async function testServer(env: NodeJS.ProcessEnv = {}) {
  const dataDir = mkdtempSync(join(tmpdir(), 'server-'))
  const server = await createServer({ ...readSettings(env), dataDir, buildDir: '' })
  const store = openStore({ dataDir })
  afterAll(async () => {
    store.close()
    await server.close()
    rmSync(dataDir, { recursive: true })
  })

  const signIn = async (number: string): Promise<string> =>
    (await server.inject(`/1/login?mobilePhoneNumber=${number}&smsCode=123456`)).json().sessionToken

  /** A phone that somebody has signed in on, or nobody. */
  async function phoneOf(number?: string) {
    const headers = { 'x-bmob-session-token': number ? await signIn(number) : '' }
    return async (method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, payload?: object) => {
      const url = path.startsWith('/') ? path : `/tolvProxy/classes/${path}`
      return (await server.inject({ method, url, payload, headers })).json()
    }
  }
  return { dataDir, server, store, signIn, phoneOf }
}
