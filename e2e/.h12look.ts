import { chromium } from '@playwright/test'
import { execSync } from 'node:child_process'
import { openRoom, ROOM_ARGS } from './room.ts'
import { chromium as path } from '../tools/build/chromium.ts'
const open = async (more: object) => {
  const server = await chromium.launchServer({ executablePath: path(), args: ROOM_ARGS })
  const browser = await chromium.connect(server.wsEndpoint())
  const context = await browser.newContext({ baseURL: 'http://127.0.0.1:8112', viewport: { width: 390, height: 844 } })
  const room = await openRoom(await context.newPage(), { method: 'showRecordVideo', channel: '13800000001003', ...more } as never)
  return { room, server, pid: server.process().pid! }
}
const all = (pid: number): number[] => { let kids: number[] = []; try { kids = execSync(`pgrep -P ${pid}`).toString().trim().split('\n').map(Number) } catch {} ; return [pid, ...kids.flatMap(all)] }
const a = await open({ user: 'roomuser01' })
const b = await open({ phone: '13800000002' })
for (let i = 0; i < 100 && (await a.room.pictures()) < 2; i++) await new Promise((r) => setTimeout(r, 500))
console.log('pictures', await a.room.pictures())
await new Promise((r) => setTimeout(r, 4000))
console.log('before:', await a.room.frame.locator('header').innerText())
const pids = all(b.pid)
for (const pid of pids) process.kill(pid, 'SIGSTOP')
const t = Date.now()
while (Date.now() - t < 20000 && !(await a.room.frame.locator('header').innerText()).includes('断')) await new Promise((r) => setTimeout(r, 50))
console.log(Date.now() - t, 'ms:', await a.room.frame.locator('header').innerText())
await a.room.page.screenshot({ path: '/tmp/h12/frozen.png' })
for (const pid of pids) process.kill(pid, 'SIGCONT')
await new Promise((r) => setTimeout(r, 5000))
console.log('after:', await a.room.frame.locator('header').innerText())
await Promise.all([a.server.close(), b.server.close()])
process.exit()
