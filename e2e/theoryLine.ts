import { expect, type Page } from '@playwright/test'

/** All that can follow the first question of a paper is loaded behind it. */
export async function loadedAhead(page: Page, parts = ['AnswerSheetPage', 'ReportPage', 'AnswersPage']) {
  const loaded = async () => {
    const frames = page
      .frames()
      .map((frame) => frame.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name)))
    return (await Promise.all(frames)).flat().join()
  }
  for (const part of [...parts, 'Board']) await expect.poll(loaded).toContain(`/${part}-`)
}

/** Then the line may break. */
export async function cutLine(page: Page, parts?: string[]) {
  await loadedAhead(page, parts)
  await page.context().setOffline(true)
}
