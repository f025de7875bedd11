// npm run bench: what the app costs on this machine, one line a figure.
import { chromium as browser } from '@playwright/test'
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { build } from 'vite'
import { chromium } from '../build/chromium.ts'
import { benchBigCamp } from './bigCamp.ts'
import { benchBus } from './bus.ts'
import { benchEngine } from './engine.ts'
import { benchFirstScreen } from './firstScreen.ts'
import { benchMarks } from './marks.ts'
import { benchPractice } from './practice.ts'
import { benchRoom } from './room.ts'
import { benchServer } from './server.ts'
import { benchTuner } from './tuner.ts'

const folder = mkdtempSync(join(tmpdir(), 'vexa-bench-'))
const port = process.env.PORT ?? '8098'
const origin = `http://127.0.0.1:${port}`
const deskPort = `${Number(port) + 1000}`
const env = {
  ...process.env,
  PORT: port,
  DESK_PORT: deskPort,
  DATA_DIR: join(folder, 'data'),
  BUILD_DIR: join(folder, 'dist'),
}

async function startServer(dataDir = env.DATA_DIR) {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...env, DATA_DIR: dataDir },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  for (let tries = 0; tries < 600; tries++) {
    if (await fetch(`${origin}/1/timestamp`).catch(() => null)) return server
    await wait(100)
  }
  throw new Error('the server did not start')
}

await build({ logLevel: 'warn', build: { outDir: env.BUILD_DIR } })
const desk = `http://127.0.0.1:${deskPort}/desk`
await benchServer(folder, { origin, desk }, startServer)
const server = await startServer()
const chrome = await browser.launch({
  executablePath: chromium(),
  args: ['--autoplay-policy=no-user-gesture-required', '--disable-background-networking'],
})
const BENCHES = [
  () => benchFirstScreen(chrome, origin),
  () => benchBus(chrome, Number(port)),
  () => benchPractice(chrome, origin),
  () => benchEngine(chrome, origin),
  () => benchRoom(origin, server.pid!),
  () => benchBigCamp(chrome, origin, desk),
  () => benchTuner(chrome, origin),
  () => benchMarks(chrome, origin),
]
try {
  for (const bench of BENCHES)
    // on a busy machine one may run out of time; the others have their figures all the same
    await bench().catch((error) => {
      console.error(error)
      process.exitCode = 1
    })
} finally {
  await chrome.close()
  server.kill()
  rmSync(folder, { recursive: true, force: true })
}
