import type { Page } from '@playwright/test'

/** Counts the seconds that page and workers compute: unlike the clock's, they don't grow on a busy machine. */
export async function stopwatch(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable')
  const computed = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'ProcessTime')!.value
  }
  const start = await computed()
  return async () => (await computed()) - start
}
