import type { Browser, BrowserContextOptions } from '@playwright/test'

export const say = (what: string, figure: string) => console.log(`${what.padEnd(56)}${figure}`)
export const ms = (time: number) => `${time < 10 ? time.toFixed(2) : Math.round(time)} ms`

export async function timed(run: () => Promise<unknown>) {
  const start = performance.now()
  await run()
  return performance.now() - start
}

/** A phone that nobody has used yet. */
export const newPhone = (chrome: Browser, options?: BrowserContextOptions) =>
  chrome.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, serviceWorkers: 'block', ...options })

/** A page of such a phone, with the app started. */
export async function freshPhone(chrome: Browser, origin: string) {
  const page = await (await newPhone(chrome)).newPage()
  await page.goto(`${origin}/#/pages/test/test`)
  await page.locator('[data-route="pages/test/test"]').waitFor()
  return page
}
