import type { Browser } from '@playwright/test'
import { ms, newPhone, say, timed } from './figures.ts'

const BUDGET_KIB = 130

/** What a newcomer waits for: script and style of the start picture, and the first tab. */
export async function benchFirstScreen(chrome: Browser, origin: string) {
  const loaded: Promise<[string, number]>[] = []
  const first = await (await newPhone(chrome)).newPage()
  first.on('response', (response) => {
    // the browser reports no size for the scripts of workers
    const size = response.headerValue('content-length').then(Number)
    loaded.push(size.then((bytes) => [response.request().resourceType(), bytes]))
  })
  await first.goto(origin)
  await first.locator('[data-route="pages/index/index"]').waitFor()
  const files = await Promise.all(loaded)
  await first.context().close()
  const kib = (kind: string) =>
    Math.round(files.reduce((sum, [type, bytes]) => sum + (type === kind ? bytes : 0), 0) / 1024)
  say('first screen: script, compressed', `${kib('script')} KiB (budget ${BUDGET_KIB})`)
  say('first screen: style, compressed', `${kib('stylesheet')} KiB`)

  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    const page = await (await newPhone(chrome)).newPage()
    times.push(
      await timed(async () => {
        await page.goto(`${origin}/#/pages/find/find`)
        await page.locator('.phone-tabs').getByText('发现').waitFor()
      }),
    )
    await page.context().close()
  }
  say('from address to the first tab painted', ms(times.sort((a, b) => a - b)[2]!))
}
