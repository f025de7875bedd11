import type { Frame, Page } from '@playwright/test'
import { bundle, run } from '../../e2e/services.ts'

declare global {
  /** In the document that `playSounds` makes. */
  var sounds: typeof import('./inPage.ts')
}

/** A document over the started app that has the sounds of the practice engine. */
export async function playSounds(page: Page): Promise<Frame> {
  await page.waitForFunction(() => window.phoneHost)
  return run(page, await bundle('../../tools/sounds/inPage.ts', 'sounds'))
}

/** How far apart in ms the earliest and the latest of many clicks are, each against its own time, on a busy page. */
export async function clickJitter(page: Page, count: number): Promise<number> {
  const frame = await playSounds(page)
  const late = await frame.evaluate((count) => sounds.clicksUnderLoad(count), count)
  if (late.length !== count) throw new Error(`${late.length} of ${count} clicks were heard`)
  return Math.max(...late) - Math.min(...late)
}
