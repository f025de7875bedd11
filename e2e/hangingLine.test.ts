import type { Page, Route } from '@playwright/test'
import { expect, front, test } from './app'

/** Accepts what the app asks for, and never answers. */
const hang = (page: Page, what: RegExp) => page.context().route(what, (_route: Route) => {})

const SCORE = 'Flute-sy-1-1-1'

async function openScore(page: Page) {
  await page.goto('/?device=android#/pages/my/my')
  await front(page).waitFor()
  await page.evaluate(async (id) => {
    const { phone } = window.phoneHost!.connect(window)
    const score = await (await fetch(`/scores/cloudMusicXML/${id}.d`)).text()
    await phone.files.write(`_documents/cloudMusicXML/${id}.d`, score)
    phone.storage.set('LOAD_MUSIC_PARAMS', {
      musicId: id,
      musicScoreId: id,
      musicScoreName: 'C大调音阶',
      musicInstrument: 'Flute',
      musicScorePath: `/_documents/cloudMusicXML/${id}.d`,
      musicScoreLocal: true,
      objectId: '',
      pageType: 'DETECT',
      deviceType: 'phone',
    })
    phone.webviews.create('music', 'MUSIC_WEBVIEW').show()
  }, SCORE)
  return page.frameLocator('#MUSIC_WEBVIEW')
}

test('a take whose recorder hasn’t arrived doesn’t begin, says why, and lets people go', async ({ page }) => {
  await hang(page, /\/assets\/(mp3\.worker|sqlite3)/)
  const view = await openScore(page)
  const tap = (name: string) => view.getByRole('button', { name, exact: true }).click()
  await tap('评测')
  await tap('开始')
  // by now it would have counted in
  await page.waitForTimeout(7000)
  expect(await view.getByRole('button', { name: '返回', exact: true }).isVisible()).toBe(true)
  await expect(page.getByRole('dialog')).toContainText('网络太慢', { timeout: 40_000 })
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()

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
