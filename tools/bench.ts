// npm run bench: what the app costs on this machine, one line a figure.
import { chromium as browser } from '@playwright/test'
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { build } from 'vite'
import { chromium } from './build/chromium.ts'

const BUDGET_KIB = 365
const folder = mkdtempSync(join(tmpdir(), 'vexa-bench-'))
const port = process.env.PORT ?? '8098'
const origin = `http://127.0.0.1:${port}`
const env = { ...process.env, PORT: port, DATA_DIR: join(folder, 'data'), BUILD_DIR: join(folder, 'dist') }

const say = (what: string, figure: string) => console.log(`${what.padEnd(52)}${figure}`)
const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!

async function seconds(run: () => Promise<unknown>) {
  const start = performance.now()
  await run()
  return (performance.now() - start) / 1000
}

async function startServer() {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env,
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  for (let tries = 0; tries < 100; tries++) {
    if (await fetch(`${origin}/1/timestamp`).catch(() => null)) return server
    await wait(100)
  }
  throw new Error('the server did not start')
}

async function firstScreen() {
  const chrome = await browser.launch({ executablePath: chromium() })
  const times: number[] = []
  const bytes = { script: 0, style: 0 }
  for (let run = 0; run < 5; run++) {
    const context = await chrome.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })
    const page = await context.newPage()
    if (run === 0) {
      page.on('requestfinished', async (request) => {
        const { responseBodySize } = await request.sizes()
        if (request.resourceType() === 'script') bytes.script += responseBodySize
        if (request.resourceType() === 'stylesheet') bytes.style += responseBodySize
      })
    }
    times.push(
      await seconds(async () => {
        await page.goto(`${origin}/#/pages/find/find`)
        await page.getByRole('tablist').getByText('发现').waitFor()
      }),
    )
    if (run === 0) await page.waitForLoadState('networkidle')
    if (run === 4) await database(page)
    await context.close()
  }
  say('first screen: script, compressed', `${Math.round(bytes.script / 1024)} KiB (budget ${BUDGET_KIB})`)
  say('first screen: style, compressed', `${Math.round(bytes.style / 1024)} KiB`)
  say('from address to the first tab painted', `${Math.round(median(times) * 1000)} ms`)
  await chrome.close()
}

async function database(page: import('@playwright/test').Page) {
  const time = await page.evaluate(async () => {
    const { database } = window.phoneHost!.connect(window).phone
    await database.execute('tolvData', { sql: 'CREATE TABLE bench (id, text)' })
    const rows = Array.from({ length: 5000 }, (_, i) => ({
      sql: 'INSERT INTO bench VALUES (?, ?)',
      values: [i, `row ${i}`],
    }))
    const start = performance.now()
    await database.execute('tolvData', ...rows)
    return performance.now() - start
  })
  say('5,000 rows written in one batch', `${Math.round(time)} ms`)
}

async function requests() {
  const row = (i: number) => ({
    method: 'POST',
    path: '/1/classes/musicTrain',
    body: { userId: `user${i % 40}`, id: `Violin-sy-1-1-${(i % 3) + 1}`, trainTimeBySec: i % 600 },
  })
  for (let start = 0; start < 20_000; start += 50) {
    const requests = Array.from({ length: 50 }, (_, i) => row(start + i))
    await fetch(`${origin}/1/batch`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ requests }),
    })
  }
  const where = encodeURIComponent(JSON.stringify({ userId: 'user7', trainTimeBySec: { $gt: 300 } }))
  const count = 400
  const time = await seconds(() =>
    Promise.all(
      Array.from({ length: 8 }, async () => {
        for (let i = 0; i < count / 8; i++) {
          const answer = await fetch(`${origin}/1/classes/musicTrain?where=${where}&limit=100&order=-createdAt`)
          const { results } = (await answer.json()) as { results: unknown[] }
          if (results.length !== 100) throw new Error(`${results.length} rows instead of 100`)
        }
      }),
    ),
  )
  say('server, 20,000 rows in the table', `${Math.round(count / time)} requests/s`)
}

await build({ logLevel: 'warn', build: { outDir: env.BUILD_DIR } })
const server = await startServer()
try {
  await firstScreen()
  await requests()
} finally {
  server.kill()
  rmSync(folder, { recursive: true, force: true })
}
