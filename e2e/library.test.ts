import { expect, test, type Page } from '@playwright/test'
import { front, goBack } from './app'
import type { QueryInput } from '../src/phone/pages/contract'
import type { Keys } from '../src/phone/storage/keys'
import { start } from './view'

const heading = (page: Page) => front(page).locator('.phone-title h1')
const open = (page: Page, route: string, query: QueryInput = {}) =>
  page.evaluate(([route, query]) => phone.pages.open(`/pages/music/${route}`, query), [route, query] as const)
const set = <K extends keyof Keys>(page: Page, key: K, value: Keys[K]) =>
  page.evaluate(([key, value]) => void phone.storage.set(key as 'albumId', value as string), [key, value] as const)
const press = (page: Page, name: string) => front(page).getByRole('button', { name }).click()
const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()
const scorePage = (page: Page) => page.locator('iframe[src*="/pages/music/"]')
const opened = (page: Page) => page.evaluate(() => phone.storage.get('LOAD_MUSIC_PARAMS'))

const violin = { typeIndex: 0, typeName: '', instrumentName: 'Violin', instrumentNameCn: '小提琴', levelIndex: 0 }
const NAME = '第1课: A&B #2 = 100%'
const LONG = '第二十四号随想曲（选自《二十四首小提琴无伴奏随想曲》）'

test.beforeEach(async ({ page }) => {
  await start(page)
  await set(page, 'trainIndex', violin)
})

test('a score found in the cloud opens, and is in the local list from then on', async ({ page }) => {
  await open(page, 'cloudSelect/cloudSelect', { type: 'score' })
  const field = front(page).getByPlaceholder('搜索你需要的乐谱/专辑')
  for (const text of ['欢乐', '(', LONG, '欢乐 ']) {
    await field.fill(text)
    await field.press('Enter')
    await expect(front(page).getByText(`共${text.startsWith('欢乐') ? 1 : 0}个搜索结果`)).toBeVisible()
  }
  await press(page, '欢乐颂')
  await expect(scorePage(page)).toBeVisible()
  expect(await opened(page)).toMatchObject({ musicScoreId: 'Violin-album-1', musicInstrument: 'Violin' })
  expect(await page.evaluate(() => phone.storage.get('searchHistoryList'))).toEqual(['欢乐', LONG, '('])

  await page.evaluate(() => phone.webviews.get('MUSIC_WEBVIEW')!.close())
  await field.fill('')
  const old = (await front(page).getByRole('button', { name: LONG }).boundingBox())!
  expect(old.x + old.width).toBeLessThan(390)
  await open(page, 'musicScoreList/musicScoreList')
  await expect(front(page).getByRole('button', { name: '欢乐颂' })).toBeVisible()
})

test('a failed search says so and can be tried again, a hanging one can be left', async ({ page }) => {
  await open(page, 'cloudSelect/cloudSelect')
  await page.route('**/classes/musicScore*', (route) => route.abort())
  const field = front(page).getByPlaceholder('搜索你需要的乐谱/专辑')
  await field.fill('茉莉')
  await field.press('Enter')
  await expect(front(page).getByRole('alert')).toBeVisible()
  await page.unrouteAll()
  await press(page, '重新加载')
  await expect(front(page).getByText('共1个搜索结果')).toBeVisible()

  // one that hangs must not outlive its page, nor uncover what is opened next
  let breakLine = () => {}
  const hanging = new Promise<void>((resolve) => (breakLine = resolve))
  await page.route('**/classes/*', (route) => hanging.then(() => route.abort()))
  await field.press('Enter')
  await expect(page.getByText('搜索中..')).toBeVisible()
  await goBack(page)
  await expect(page.getByText('搜索中..')).toBeHidden()
  await page.evaluate(() => window.phoneHost!.connect(window).phone.dialogs.showLoading('加载乐谱中...'))
  const failed = page.waitForEvent('requestfailed')
  breakLine()
  await failed
  await page.waitForTimeout(200)
  await expect(page.getByText('加载乐谱中...')).toBeVisible()
})

test('an album with chapters: folded, its film under its whole name and address, all scores at once', async ({
  page,
}) => {
  const film = '/media/seed/film.mp4?a=1&b=%23#t=1'
  await page.route('**/classes/album*', async (route) => {
    const answer = await (await route.fetch()).json()
    Object.assign(answer.results[0].totalListJSON.chapter[1].section[0], { title: NAME, url: film })
    await route.fulfill({ json: answer })
  })
  await open(page, 'newAlbum/newAlbum', { albumId: 'Violin-chapters' })
  await expect(heading(page)).toHaveText('小提琴名曲课堂')
  await expect(front(page).getByText('茉莉花')).toBeHidden()
  await press(page, '演奏 (总计4项)')
  await expect(front(page).getByText('茉莉花')).toBeVisible()

  await press(page, NAME)
  await expect(heading(page)).toHaveText(NAME)
  await expect(front(page).locator('video')).toHaveAttribute('src', film)
  await expect(front(page).getByText('2.再跟着哼唱')).toBeVisible()
  await press(page, '返回')

  await press(page, '下载全部曲目')
  await expect(page.getByText('下载成功4首,失败0首')).toBeVisible({ timeout: 20_000 })
  await answer(page, '确定')
  await open(page, 'musicScoreList/musicScoreList')
  await expect(front(page).getByRole('button', { name: '小提琴' })).toHaveCount(4)

  await page.unrouteAll()
  await page.route('**/classes/*', (route) => route.abort())
  await page.evaluate(() => phone.pages.switchTab('/pages/music/train/train'))
  await press(page, '取消')
  await front(page).getByRole('tab', { name: '曲谱库' }).click()
  await press(page, '小提琴名曲课堂')
  await press(page, '演奏 (总计4项)')
  await expect(front(page).getByRole('button', { name: NAME }), 'it has its film without a line, too').toBeVisible()
})

test('an album without chapters: groups, adding it, a score with its demos', async ({ page }) => {
  await set(page, 'albumId', 'Violin-pieces')
  await page.route('**/Violin-album-8.d', (route) => route.abort())
  await open(page, 'album/album')
  await expect(front(page).getByText('(总计2首)')).toBeVisible()
  await press(page, '添加专辑到本地')
  await expect(page.getByText('下载成功3首,失败1首')).toBeVisible({ timeout: 20_000 })
  await answer(page, '确定')
  await page.unrouteAll()
  await press(page, '添加专辑到本地')
  await expect(page.getByText('下载成功4首,失败0首')).toBeVisible({ timeout: 20_000 })
  await answer(page, '确定')
  await expect(front(page).getByRole('button', { name: '添加专辑到本地' })).toBeHidden()

  await press(page, '友谊地久天长')
  await expect(scorePage(page)).toBeVisible()
  const piece = await opened(page)
  expect(piece!.real_person_image_list).toHaveLength(2)
  expect(piece!.real_person_video).toContain('film.mp4')
  expect(piece!.albumId, 'the next start opens it over its own album').toBe('Violin-pieces')

  await page.evaluate(() => phone.webviews.get('MUSIC_WEBVIEW')!.close())
  await press(page, '返回')
  await page.route('**/classes/*', () => {})
  await open(page, 'album/album')
  await expect(heading(page), 'all of it is on the phone').toHaveText('小提琴名曲集')
  await press(page, '友谊地久天长')
  await expect(scorePage(page)).toBeVisible()
})

test('the last piece of an album opens once when the practice tab resumes it', async ({ page }) => {
  await set(page, 'albumId', 'Violin-pieces')
  await set(page, 'lastTrainMusic', {
    musicScoreId: 'Violin-album-5',
    musicInstrument: 'Violin',
  } as Keys['lastTrainMusic'])
  await open(page, 'album/album')
  await expect(scorePage(page)).toBeVisible()
  await page.evaluate(() => phone.webviews.get('MUSIC_WEBVIEW')!.close())
  await press(page, '返回')
  await expect(page.locator('[data-route="pages/music/album/album"]')).toHaveCount(0)
  await open(page, 'album/album')
  await expect(heading(page)).toHaveText('小提琴名曲集')
  await expect(scorePage(page)).toBeHidden()
})

test('an update replaces a score only once the new one is there', async ({ page }) => {
  await open(page, 'newAlbum/newAlbum', { albumId: 'Violin-chapters' })
  await press(page, '欢乐颂')
  await expect(scorePage(page)).toBeVisible()
  await page.evaluate(() => phone.webviews.get('MUSIC_WEBVIEW')!.close())
  const file = '_documents/cloudMusicXML/Violin-album-1.d'
  const stored = () => page.evaluate((path) => phone.files.readText(path), file)
  await page.evaluate((path) => phone.files.write(path, 'old'), file)

  await page.route('**/classes/musicScore*', async (route) => {
    const answer = await (await route.fetch()).json()
    for (const row of answer.results) row.updatedAt = '2099-01-01 00:00:00'
    await route.fulfill({ json: answer })
  })
  await page.route('**/Violin-album-1.d', (route) => route.abort())
  await open(page, 'musicScoreList/musicScoreList')
  await press(page, '检测更新')
  await expect(page.getByText('网络错误请重试')).toBeVisible()
  expect(await stored()).toBe('old')

  await page.unroute('**/Violin-album-1.d')
  await press(page, '检测更新')
  await expect(page.getByText('更新完成')).toBeVisible()
  expect((await stored()).length).toBeGreaterThan(100)
})

test('the demos of the piece on the score page', async ({ page }) => {
  const address = (path: string) => new URL(path, page.url()).href
  const piece = {
    musicScoreName: NAME,
    real_person_image_list: ['/static/musician/Violin.png', '/static/musician/Flute.png'],
    real_person_audio: address('/media/safe-resources/voice.mp3'),
  } as Keys['LOAD_MUSIC_PARAMS']
  await set(page, 'LOAD_MUSIC_PARAMS', piece)

  await open(page, 'previewImages/previewImages')
  await expect(heading(page)).toHaveText(NAME)
  await front(page).getByRole('img', { name: '1' }).click()
  await expect(page.locator('.van-image-preview img')).toHaveCount(1)
  await goBack(page)
  await press(page, '返回')
  await expect(page.locator('[data-route="pages/music/previewImages/previewImages"]')).toHaveCount(0)

  await open(page, 'audioBackPlay/audioBackPlay')
  await expect(heading(page)).toHaveText(NAME)
  await expect(front(page).getByRole('time').first()).toHaveText('0:01', { timeout: 10_000 })
  await press(page, '返回')

  await open(page, 'videoPlay/videoPlay', { url: address('/media/safe-resources/film.mp4') })
  const video = front(page).locator('video')
  await expect(video).toHaveAttribute('src', /OSSAccessKeyId/)
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0)
})

test.describe('a page that has nothing to show says why and closes', () => {
  for (const [route, reason] of [
    ['newAlbum/newAlbum', '页面加载错误'],
    ['newAlbum/videoClass', '页面加载错误'],
    ['videoPlay/videoPlay', '视频加载错误'],
    ['previewImages/previewImages', '图片加载错误'],
    ['audioBackPlay/audioBackPlay', '音频参数错误'],
  ] as const) {
    test(route, async ({ page }) => {
      await open(page, route, { title: NAME })
      await expect(page.getByText(reason)).toBeVisible()
      await expect(page.locator(`[data-route="pages/music/${route}"]`)).toHaveCount(0)
    })
  }
})
