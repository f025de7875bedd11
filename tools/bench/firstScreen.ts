import type { Browser } from '@playwright/test'
import { ms, say, timed } from './figures.ts'

const BUDGET_KIB = 130

/** What a newcomer waits for: script, style, and the first tab. */
export async function benchFirstScreen(chrome: Browser, origin: string) {
  const times: number[] = []
  const bytes = { script: 0, stylesheet: 0 }
  for (let run = 0; run < 5; run++) {
    const context = await chrome.newContext({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    if (run === 0) {
      page.on('requestfinished', async (request) => {
        const kind = request.resourceType()
        if (kind !== 'script' && kind !== 'stylesheet') return
        // the browser reports no size for the scripts of workers
        const size = Number(await (await request.response())!.headerValue('content-length'))
        bytes[kind] += size
      })
    }
    times.push(
      await timed(async () => {
        await page.goto(`${origin}/#/pages/find/find`)
        await page.locator('.phone-tabs').getByText('发现').waitFor()
      }),
    )
    if (run === 0) {
      await page.getByText('名师课').waitFor()
      // the last scripts come after a pause that the browser takes for the end
      await page.waitForTimeout(3000)
    }
    await context.close()
  }
  say('first screen: script, compressed', `${Math.round(bytes.script / 1024)} KiB (budget ${BUDGET_KIB})`)
  say('first screen: style, compressed', `${Math.round(bytes.stylesheet / 1024)} KiB`)
  say('from address to the first tab painted', ms(times.sort((a, b) => a - b)[2]!))
}
