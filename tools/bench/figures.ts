import type { Browser } from '@playwright/test'

export const say = (what: string, figure: string) => console.log(`${what.padEnd(56)}${figure}`)
export const ms = (time: number) => `${time < 10 ? time.toFixed(2) : Math.round(time)} ms`

export async function timed(run: () => Promise<unknown>) {
  const start = performance.now()
  await run()
  return performance.now() - start
}

/** A page of a phone that nobody has used yet, with the app started. */
export async function freshPhone(chrome: Browser, origin: string) {
  const context = await chrome.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    serviceWorkers: 'block',
  })
  const page = await context.newPage()
  await page.goto(`${origin}/#/pages/test/test`)
  await page.locator('[data-route="pages/test/test"]').waitFor()
  return page
}
