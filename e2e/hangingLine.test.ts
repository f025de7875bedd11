import type { Page, Route } from '@playwright/test'
import { expect, front, test } from './app'
import { openScore, putScore, start } from './view'

/** Accepts what the app asks for, and never answers. */
const hang = (page: Page, what: RegExp) => page.context().route(what, (_route: Route) => {})

const SCORE = 'Flute-sy-1-1-1'

test('a take whose recorder hasn’t arrived doesn’t begin, says why, and lets people go', async ({ page }) => {
  await hang(page, /\/assets\/(mp3\.worker|sqlite3)/)
  await start(page, '', '?device=android')
  await putScore(page, SCORE)
  const view = await openScore(page, SCORE)
  const tap = (name: string) => view.getByRole('button', { name, exact: true }).click()
  await tap('评测')
  await tap('开始')
  // by now it would have counted in
  await page.waitForTimeout(7000)
  expect(await view.getByRole('button', { name: '返回', exact: true }).isVisible()).toBe(true)
  // the sign that it loads may still be on its way out
  const reason = page.getByRole('dialog').filter({ hasText: '网络太慢' })
  await reason.getByRole('button', { name: '确定' }).click({ timeout: 40_000 })

  await tap('视唱')
  await tap('开始')
  await tap('停止')
  await tap('返回')
  await expect(page.locator('#MUSIC_WEBVIEW'), 'a data base that is missing keeps nobody').toHaveCount(0)
})

test('a page whose scripts hang has a way back, and one that doesn’t come says so', async ({ page }) => {
  await hang(page, /\/assets\/(vue-router|setting)-/)
  await page.goto('/?device=android#/pages/my/my')
  await front(page).waitFor()
  const open = (route: string) =>
    page.evaluate((to) => void window.phoneHost!.connect(window).phone.pages.open(to), route)
  await open('pages/musicTrain/musicTrain')
  await page.getByText('网络有点慢，还在加载…').waitFor()
  await page.getByRole('button', { name: '返回', exact: true }).click()
  await expect(front(page, 'pages/my/my')).toBeVisible()

  await open('pages/setting/setting/setting')
  await page.getByText('网络有点慢，还在打开…').waitFor()
  await expect(page.getByText('网络错误请重试')).toBeVisible({ timeout: 30_000 })
})

test('a live room whose page hangs lets people go', async ({ page }) => {
  await hang(page, /\/room$/)
  await page.goto('/?device=iphone#/pages/my/my')
  await front(page).waitFor()
  const answer = page.evaluate(async () => {
    const room = await window.phoneHost!.connect(window).phone.plugins.create('rtcsdk')
    return new Promise((answered) => void room.show({} as never, answered))
  })
  await page.getByText('网络有点慢，还在加载…').waitFor()
  await page.getByRole('button', { name: '返回', exact: true }).click()
  expect(await answer).toEqual({ index: '1' })
  await expect(page.locator('#outside')).toHaveCount(0)
})

test('a calendar that hasn’t come says so, and comes as soon as the line is back', async ({ page }) => {
  let isBroken = true
  await page.context().route(/\/assets\/DaySheet-/, (route) => (isBroken ? route.abort() : route.continue()))
  await page.goto('/?user=13800000001#/pages/musicClassRoom/openAppointment/openAppointment')
  await front(page).getByRole('button', { name: '日历' }).click()
  const dialog = page.getByRole('dialog')
  await expect(dialog).toContainText('网络有点慢，还在加载…')
  isBroken = false
  await expect(dialog.getByRole('gridcell').first()).toBeVisible({ timeout: 30_000 })
})
