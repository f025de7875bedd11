/*
 * Follows the links of the discover tab as a newly made person and compares where each leads with
 * a table. `BANNERS` and `TILES` hold the expected places in screen order, `expectThere` checks
 * one of them, and the test goes back to `HOME` before the next tap. The remaining tests cover
 * keyboard focus, a notice that waits for its tab, and a lost connection.
 */
import { type App, expect, goBack, test } from './app'

const HOME = 'pages/find/find'
const SIGN_UP = { route: 'pages/mirkActivity/activitySignUp', web: '夏季音乐会报名' }
/**
 * `SERIES` and `EXAM` share a route, so only the text tells the two apart.
 */
const SERIES = { route: 'pages/music/newAlbum/videoClass', text: '写给第一次拿起乐器的你。' }
const EXAM = { route: 'pages/music/newAlbum/videoClass', text: '先看谱，再听，最后完整地演奏一遍。' }
const film = (text: string) => ({ route: 'pages/music/videoPlay/videoPlay', text })
const training = (text: string) => ({ route: 'pages/mirkActivity/trainDetail/trainDetail', text })

/** Where a tap leads, and what is read there, or in a web page that is shown there. */
type Way = { route: string; text?: string; web?: string }
/**
 * Entries are matched by position, so a banner that is added or moved needs the same change here.
 */
const BANNERS: Way[] = [
  // whoever is new chooses an instrument first
  { route: 'pages/music/setTrainList/setTrainList', text: '选择乐器' },
  { route: 'pages/musicTrain/musicTrain', web: '乐理' },
  { route: 'pages/musicClassRoom/musicCamp/musicCamp', text: '师生陪练' },
  SIGN_UP,
  { route: 'pages/mirkActivity/mirkActivity', text: '活动规则' },
  training('长号初级'),
  training('长号中级'),
  training('长号高级'),
]
const TILES: Record<string, Way[]> = {
  名师课: [SERIES, film('大提琴的长音'), film('长笛的第一口气'), film('小号的起音')],
  活动: [
    SIGN_UP,
    { route: 'pages/mirkActivity/mirkActivity', text: '活动规则' },
    { route: HOME, text: '打开老师发来的链接，或扫码答题' },
  ],
  视频: [film('欢乐颂'), film('茉莉花'), SERIES],
  考级: [EXAM, EXAM, EXAM],
}

async function expectThere({ page, front }: App, { route, text, web }: Way) {
  await expect(front).toHaveAttribute('data-route', route)
  // A message on `HOME` is looked for in the whole page, a web page inside the iframe of the front
  // page. Each `Way` needs `text` or `web`, as the route alone does not show that content arrived.
  const there = route === HOME ? page : web ? front.frameLocator('iframe') : front
  await expect(there.getByText((text ?? web)!).first()).toBeVisible()
}

test('every banner and every tile leads where it says', async ({ world }) => {
  test.slow()
  const app = await world.as(await world.newPerson('小音符'), HOME)
  const { front, page } = app
  const goHome = () => page.evaluate((home) => window.phoneHost!.connect(window).phone.pages.switchTab(home), HOME)

  const banners = front.locator('.van-swipe-item')
  // One more than the table's eight: the last banner opens a separate window and is tested after
  // the loop.
  await expect(banners).toHaveCount(BANNERS.length + 1)
  for (const [i, way] of BANNERS.entries()) {
    // the others stand beside the screen
    await banners.nth(i).evaluate((banner: HTMLElement) => banner.click())
    await expectThere(app, way)
    await goHome()
  }
  const outside = page.waitForEvent('popup')
  await banners.last().evaluate((banner: HTMLElement) => banner.click())
  await expect((await outside).getByRole('heading', { name: '使用Vexa陪练' })).toBeVisible()

  for (const [section, ways] of Object.entries(TILES)) {
    await front.getByRole('tab', { name: section, exact: true }).click()
    const tiles = front.locator('.body button.card')
    await expect(tiles).toHaveCount(ways.length)
    for (const [i, way] of ways.entries()) {
      await tiles.nth(i).click()
      await expectThere(app, way)
      // A tile that stays on `HOME` needs no way back. After the others, the section's tab must
      // still be chosen, because it is clicked only once per section.
      if (way.route !== HOME) await goHome()
    }
  }
})

test('a banner that gets the focus comes into sight', async ({ world }) => {
  const { front } = await world.as(await world.newPerson('小音符'), HOME)
  const banners = front.locator('.van-swipe-item')
  // Banner 3 begins beside the screen, and going back to 0 tests the other direction.
  for (const i of [3, 0]) {
    await banners.nth(i).focus()
    await expect(banners.nth(i).locator('img')).toBeInViewport({ ratio: 0.9 })
  }
})

test('what is new waits until its tab is in front again, and meanwhile holds no back key', async ({ world }) => {
  const app = await world.as(await world.newPerson('小音符'))
  const { front, page } = app
  await page.goto('/')
  await expect(front.locator('.van-swipe-item').first()).toBeVisible()
  await app.open('/pages/my/aboutAs')
  // The notice exists but is hidden while its tab is covered. Waiting for it to be visible, the
  // default, would time out here.
  await page.getByText('我知道了').waitFor({ state: 'attached' })
  // A single press has to leave this page; a hidden notice that held the back key would swallow
  // it.
  await goBack(page)
  await expect(front).toHaveAttribute('data-route', HOME)
  await app.answer('我知道了')
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('without a line the tab says so, and fills when the line is back', async ({ world }) => {
  const { front, page } = await world.as(await world.newPerson('小音符'))
  await page.route(/classes\/version/, (route) => route.abort())
  // The tab is loaded afresh while its request is blocked, so it cannot show what it had before.
  await page.evaluate((home) => window.phoneHost!.connect(window).phone.pages.relaunch(home), `/${HOME}`)
  await expect(front.getByRole('button', { name: '重新加载' })).toBeVisible()
  await page.unroute(/classes\/version/)
  // The browser itself was never offline and sends no such event. The block has to be lifted
  // first, or the new attempt would fail too.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(front.getByRole('tab', { name: '名师课' })).toBeVisible()
})
