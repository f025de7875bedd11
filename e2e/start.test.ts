import { expect, test, type Page } from '@playwright/test'
import { musicTotal } from '../src/data/catalogue/instruments'

const front = (page: Page, route: string) => page.locator(`[data-route="${route}"]:not(.below)`)
const SPLASH = 'pages/index/index'
const instruments = (page: Page) =>
  page.evaluate(() => window.phoneHost!.connect(window).phone.storage.get('musicALLJSON')?.arry.length)

test('the first start without network leads to the welcome page', async ({ page }) => {
  await page.goto('/?device=android&network=off')
  await expect(page.getByRole('timer')).toHaveText('6秒', { timeout: 15_000 })
  await expect(page.getByText('点击进入')).toBeHidden()
  await expect(front(page, 'pages/userLogin/userLogin')).toBeVisible({ timeout: 15_000 })
  expect(await instruments(page)).toBe(musicTotal.length)
})

test('a private window says why the app can not open there', async ({ page }) => {
  await page.addInitScript(() => {
    StorageManager.prototype.getDirectory = () => Promise.reject(new DOMException('', 'SecurityError'))
  })
  await page.goto('/')
  await expect(page.getByRole('status')).toContainText('请用普通窗口打开')
})

test('the app waits behind a compulsory update', async ({ page }) => {
  await page.route('**/musicJSON/version.json*', async (route) => {
    const version = await (await route.fetch()).json()
    version.tolvConfigDataVer.android = { version: '1.3.0', strongUpDate: false }
    await route.fulfill({ json: version })
  })
  await page.goto('/?device=android')
  const question = page.getByText('重要版本发布，请立即进行新版本下载？')
  await question.waitFor()
  await expect(page.getByRole('timer')).toHaveText('0秒', { timeout: 15_000 })
  for (let i = 0; i < 2; i++) {
    await page.getByRole('button', { name: '取消' }).click()
    await expect(question).toBeHidden()
    await expect(question, 'there is nothing else to tap').toBeVisible()
  }
  await expect(front(page, SPLASH)).toBeVisible()
})

test('what the app brings along may hang: the start goes on, and has it as soon as it comes', async ({ page }) => {
  let arrive = () => {}
  const held = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/\/assets\/(catalogue|handPosition)-.*js$/, (route) => held.then(() => route.continue()))
  await page.goto('/?device=android')
  await expect(front(page, 'pages/userLogin/userLogin')).toBeVisible({ timeout: 40_000 })
  arrive()
  await expect.poll(() => instruments(page)).toBe(musicTotal.length)
})

test('a line that breaks before the first page leaves a button that tries again, and loses no instrument', async ({
  page,
}) => {
  const missing = /\/assets\/(userLogin|catalogue)-.*js$|\/musicJSON\//
  await page.route(missing, (route) => route.abort())
  await page.goto('/?device=android')
  await expect(page.getByText('网络错误请重试')).toBeVisible({ timeout: 30_000 })
  await page.unroute(missing)
  await page.getByRole('button', { name: '点击进入' }).click()
  await expect(front(page, 'pages/userLogin/userLogin')).toBeVisible()
  await expect.poll(() => instruments(page)).toBe(musicTotal.length)
})

test('who was signed in goes straight on, through the splash page or to an address', async ({ page }) => {
  await page.goto('/?device=android&user=13800000001#/pages/my/my')
  await expect(front(page, 'pages/my/my')).toBeVisible()
  const isStored = () =>
    page.evaluate(async () => {
      const { database } = window.phoneHost!.connect(window).phone
      const rows = await database.select('tolvData', { sql: 'SELECT info FROM SPECIAL_INFO' }).catch(() => [])
      return JSON.stringify(rows).includes('13800000001')
    })
  await expect.poll(isStored).toBe(true)
  const signedIn = () =>
    page.evaluate(() => {
      const { storage } = window.phoneHost!.connect(window).phone
      const name = storage.get('TOLV_USER_INFO')?.nickName
      storage.remove('TOLV_USER_INFO')
      return name
    })

  await page.goto('/?device=android&phone=13800000001')
  await page.getByRole('button', { name: '点击进入' }).click()
  await expect(front(page, 'pages/find/find')).toBeVisible()
  expect(await signedIn()).toBe('林老师')

  await page.goto('/?device=android&phone=13800000001#/pages/my/my')
  await page.reload()
  await expect(front(page, 'pages/my/my')).toBeVisible()
  expect(await signedIn()).toBe('林老师')
})
