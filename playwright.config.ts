import { defineConfig } from '@playwright/test'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from './tools/build/chromium.ts'

const port = process.env.PORT ?? '8099'
// where tests write for everybody
process.env.DESK_PORT ??= `${Number(port) + 1000}`
const { BUILD_DIR, DATA_DIR } = process.env
// every run has a fresh server, and today's build where none is named; the workers inherit the folders
if (!BUILD_DIR || !DATA_DIR) {
  const own = mkdtempSync(join(tmpdir(), 'vexa-test-'))
  process.on('exit', () => rmSync(own, { recursive: true, force: true }))
  process.env.BUILD_DIR ??= join(own, 'dist')
  process.env.DATA_DIR ??= join(own, 'data')
}
// days and times that a test stores are those of the browser's wall clock
const timezoneId = (process.env.TZ = 'Asia/Shanghai')

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.test.ts',
  fullyParallel: true,
  workers: process.env.CI ? 4 : 3,
  // a machine may be busy with other things; what only passes at the second try is listed as flaky
  retries: process.env.CI ? 1 : 0,
  timeout: 90_000,
  expect: { timeout: 20_000 },
  reporter: [['list']],
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId,
    // a page on its way in would stand beside the one it covers
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
    // else the app's own copy would answer in place of the build, and of what a test puts there
    serviceWorkers: 'block',
    launchOptions: {
      executablePath: chromium(),
      args: [
        '--use-fake-ui-for-media-stream',
        '--use-fake-device-for-media-stream',
        '--autoplay-policy=no-user-gesture-required',
        '--disable-background-networking',
      ],
    },
  },
  webServer: {
    command: `${BUILD_DIR ? '' : 'npx vite build --logLevel warn && '}npx tsx server/main.ts`,
    timeout: 180_000,
    port: Number(port),
    env: { ...process.env, PORT: port } as Record<string, string>,
  },
})
