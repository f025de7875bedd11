import { connect, createServer, type Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'

/** A phone on a bus. */
const DELAY = 75 // ms each way
const RATE = 200 // bytes a ms, down: 1.6 Mbit/s
/** What one connection may send before the next has its turn. */
const PIECE = 4096

/** Leads to a server at this machine over a line that is as slow. Answers what ends it. */
export async function slowLine(port: number, to: number) {
  // the line carries one piece after the other
  let free = 0
  async function down(from: Socket, phone: Socket) {
    for await (const chunk of from as AsyncIterable<Buffer>)
      for (let start = 0; start < chunk.length; start += PIECE) {
        const piece = chunk.subarray(start, start + PIECE)
        free = Math.max(free, performance.now()) + piece.length / RATE
        await wait(free - performance.now())
        setTimeout(() => phone.writable && phone.write(piece), DELAY)
      }
    setTimeout(() => phone.end(), DELAY)
  }

  const server = createServer(async (phone) => {
    const ended = () => upstream.destroy()
    phone.on('error', ended).on('close', ended).pause()
    const upstream = connect(to, '127.0.0.1').on('error', () => phone.destroy())
    await wait(2 * DELAY) // the greeting
    phone.on('data', (data) => setTimeout(() => upstream.writable && upstream.write(data), DELAY)).resume()
    await down(upstream, phone).catch(() => phone.destroy())
  })
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve))
  return () => server.close()
}
