import { expect, type Page, test } from '@playwright/test'
import { front } from './app'
import { loadedAhead } from './theoryLine'
import { start } from './view'

const OTHER = 'pages/setting/setting/setting'

/** Another build takes the place of this one: whatever isn't loaded yet is gone. */
async function update(page: Page) {
  await page.route('**/assets/**', (route) => route.fulfill({ status: 404 }))
  const body = '<!doctype html><h1>New build</h1><script type="module" src="/assets/index-new.js"></script>'
  await page.route(/^http:..[^/]+\/(\?.*)?$/, (route) => route.fulfill({ contentType: 'text/html', body }))
}

test('after an update a tab page alone brings the new build by itself', async ({ page }) => {
  await page.goto('/?user=13800000002#/pages/my/my')
  const settings = front(page).getByRole('button', { name: '设置' })
  await settings.waitFor()
  await update(page)
  await settings.click()
  await expect(page.getByRole('heading', { name: 'New build' })).toBeVisible()
})

test('after an update whoever plays is asked first', async ({ page }) => {
  await start(page)
  await page.evaluate(() => phone.webviews.create('tuner', 'TUNER_WEBVIEW').show())
  const playing = page.frameLocator('#TUNER_WEBVIEW').getByRole('heading', { name: 'Tuner' })
  await playing.waitFor()
  // what draws dialogs comes a little later than the first page
  await page.evaluate(() => phone.dialogs.toast('ready'))
  await page.getByText('ready').waitFor()
  await update(page)
  const question = page.getByRole('dialog').getByText('应用已更新，重新打开后才能继续')
  const open = () => page.evaluate((route) => phone.pages.open(route).catch(() => {}), `/${OTHER}`)
  await open()
  await expect(question).toBeVisible()
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(question).toBeHidden()
  await expect(playing).toBeVisible()
  await open()
  await page.getByRole('button', { name: '重新打开' }).click()
  await expect(page.getByRole('heading', { name: 'New build' })).toBeVisible()
})

test('in a frame people are asked when they miss something, not for what is loaded ahead', async ({ page }) => {
  await page.goto('/?user=13800000001#/pages/musicTrain/musicTrain')
  const theory = page.frameLocator('iframe')
  const chords = theory.getByRole('button', { name: /^和弦/ })
  await chords.first().click()
  await theory.locator('.staff-area svg').waitFor()
  await loadedAhead(page)
  await page.evaluate(() => window.bench!.back())
  await page.getByRole('button', { name: '不答了' }).click()
  await update(page)
  // its questions are made by the same script, but they are answered with another one
  await chords.nth(1).click()
  const question = page.getByRole('dialog').getByText('应用已更新，重新打开后才能继续')
  await expect(question).toBeVisible()
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(question).toBeHidden()
  // as long as it takes to try again
  await page.waitForTimeout(11_500)
  await expect(question).toBeHidden({ timeout: 1 })
})
