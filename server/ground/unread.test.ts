import Fastify from 'fastify'
import { once } from 'node:events'
import { type AddressInfo, connect } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { limitUnread } from './unread'

const MB = 1024 * 1024
const server = Fastify({ forceCloseConnections: true })
limitUnread(server)
server.get('/', async () => 'x'.repeat(10 * MB))
beforeAll(async () => void (await server.listen({ port: 0, host: '127.0.0.1' })))
afterAll(() => server.close())

it('gives up what one address has asked for first and never reads', async () => {
  const { port } = server.server.address() as AddressInfo
  /** Reads nothing; it ends when the server ends it. */
  async function ask() {
    const line = connect(port, '127.0.0.1').pause()
    const heard = once(server.server, 'request')
    line.write('GET / HTTP/1.1\r\nHost: x\r\n\r\n')
    const [, { socket }] = await heard
    return socket
  }
  const lines = []
  for (let i = 0; i < 10; i++) lines.push(await ask())
  // who reads has all of it
  expect((await (await fetch(`http://127.0.0.1:${port}`)).text()).length).toBe(10 * MB)
  expect(lines.map(({ destroyed }) => destroyed)).toEqual([...Array(7).fill(true), ...Array(3).fill(false)])
})
