import { type AddressInfo, connect } from 'node:net'
import { expect, it, vi } from 'vitest'
import { testServer } from '../testServer'

const { server, store, signIn } = await testServer()

it('finds nothing for lines that are gone, and answers others meanwhile', async () => {
  for (let i = 0; i < 15; i++) store.create('musicScore', { author: 'x'.repeat(900_000) } as never)
  await server.listen({ port: 0, host: '127.0.0.1' })
  const { port } = server.server.address() as AddressInfo
  const path = '/1/classes/musicScore?order=-createdAt&limit=15'
  const timeOf = async (work: () => Promise<unknown>) => {
    const begun = performance.now()
    await work()
    return performance.now() - begun
  }
  const one = await timeOf(async () => (await fetch(`http://127.0.0.1:${port}${path}`)).text())

  const token = await signIn('13800000014')
  let arrived = 0
  server.server.on('request', () => arrived++)
  const lines = Array.from({ length: 60 }, () => {
    const line = connect(port, '127.0.0.1').pause()
    line.write(`GET ${path} HTTP/1.1\r\nHost: x\r\nx-bmob-session-token: ${token}\r\n\r\n`)
    return line
  })
  await expect.poll(() => arrived).toBe(60)
  for (const line of lines) line.destroy()
  const version = async () => (await fetch(`http://127.0.0.1:${port}/1/classes/version`)).json()
  const waited = await timeOf(async () => {
    // the server learns only then that they are gone
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(await version()).toHaveProperty('results')
  })
  expect(waited).toBeLessThan(3 * one)
})

it('gives guests a small share of its time, also for rows that they don’t see', async () => {
  const { objectId } = store.create('musicTrain', { userId: 'student001', id: 'x'.repeat(900_000) } as never)
  const codes = new Set<number>()
  let now = 0
  const from = (remoteAddress: string, url: string) => server.inject({ url, remoteAddress })
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 500))
  for (let i = 0; i < 8; i++) codes.add((await from('10.0.0.1', `/1/classes/musicTrain/${objectId}`)).json().code)
  expect([...codes]).toEqual([119, 10007])
  expect((await from('10.0.0.2', '/1/classes/version')).json()).toHaveProperty('results')
  vi.restoreAllMocks()
})
