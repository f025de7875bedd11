import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { pointer } from '../src/data/backend'
import { createServer } from './app'
import { openStore } from './backend/store'
import { readSettings } from './ground/settings'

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

  /** A phone that somebody has signed in on, or nobody. With GET the object says which rows it asks for. */
  async function phoneOf(number?: string) {
    const headers = { 'x-bmob-session-token': number ? await signIn(number) : '' }
    return async (method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, given?: object) => {
      const url = path.startsWith('/') ? path : `/tolvProxy/classes/${path}`
      const asked = method === 'GET' ? given && { query: { where: JSON.stringify(given) } } : { payload: given }
      return (await server.inject({ method, url, headers, ...asked })).json()
    }
  }

  /** Makes somebody a member of a camp on their phone, once they have asked for it by its number. */
  async function joinCamp(ask: Awaited<ReturnType<typeof phoneOf>>, user: string, camp: string) {
    const { campNo } = store.get('musicCamp', camp)!
    await ask('GET', 'musicCamp', { campNo })
    const room = { boardRoomUUID: '', name: '', remarkName: '', status: 'valid' }
    const about = { ...room, campInfo: pointer('musicCamp', camp), userInfo: pointer('appUserInfo', user) }
    return ask('POST', 'campMember', about)
  }
  return { dataDir, server, store, signIn, phoneOf, joinCamp }
}
