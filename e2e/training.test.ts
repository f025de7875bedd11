import { expect, test, type Page } from '@playwright/test'

const START = 'pages/mirkActivity/trainDetail/trainDetail'

/** Opens a level as a pupil does; answers the page of the training. */
async function open(page: Page, level: string) {
  await page.goto(`/?user=13800000002#/${START}?type=${level}`)
  await expect(page.getByText('练习内容 · 5个')).toBeVisible()
  await page.getByRole('button', { name: '开始第一次练习' }).click()
  const training = page.locator('#CAMERA_WEBVIEW').contentFrame()
  await expect(training.locator('#own-cursor')).toBeVisible()
  return training
}

/** What the app's document asks the browser for. */
async function watchQuestions(page: Page, hasCamera: boolean) {
  await page.addInitScript((hasCamera) => {
    if (window !== top) return
    const { mediaDevices } = navigator
    const questions: string[] = []
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices)
    Object.assign(window, { questions })
    mediaDevices.getUserMedia = async (wanted) => {
      questions.push(Object.keys(wanted!).join(' and '))
      if (!hasCamera) throw new DOMException('', 'NotFoundError')
      return getUserMedia(wanted)
    }
    mediaDevices.getDisplayMedia = async () => {
      questions.push('screen')
      throw new DOMException('', 'NotAllowedError')
    }
  }, hasCamera)
  return () => page.evaluate(() => (window as unknown as { questions: string[] }).questions)
}

const AWAY = 5000 // ms

/** As when another app comes in front. */
const setHidden = (page: Page, hidden: boolean) =>
  page.evaluate((hidden) => {
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden)

/** Size of the picture, length, and the loudest sound of a film. */
const measure = (page: Page, address: string) =>
  page.evaluate(async (src) => {
    const video = Object.assign(document.createElement('video'), { src })
    await new Promise((loaded) => (video.onloadeddata = loaded))
    const bytes = await (await fetch(src)).arrayBuffer()
    const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)
    const loudest = sound.getChannelData(0).reduce((most, x) => Math.max(most, Math.abs(x)), 0)
    return { width: video.videoWidth, seconds: sound.duration, loudest }
  }, address)

test('a pupil plays along with one tap, and is filmed until the page is left', async ({ page }) => {
  const questions = await watchQuestions(page, true)
  const training = await open(page, 'primary')
  await expect(page.locator('video.camera:not(.behind)')).toBeVisible()
  const begun = Date.now()
  await training.getByRole('button', { name: '开始' }).click()
  for (const word of ['准备', '吸气', '呼气']) await expect(training.getByText(word, { exact: true })).toBeVisible()
  expect(await questions()).toEqual(['video and audio'])

  // a call comes in: nothing of it gets into the film
  const devices = () =>
    page.evaluate(() => {
      const stream = document.querySelector<HTMLVideoElement>('video.camera')!.srcObject as MediaStream
      return stream.getTracks().map(({ enabled }) => enabled)
    })
  await setHidden(page, true)
  expect(await devices()).toEqual([false, false])
  await page.waitForTimeout(AWAY)
  await setHidden(page, false)
  expect(await devices()).toEqual([true, true])

  // the first tap stops, the second leaves
  const back = training.getByRole('button', { name: '返回' })
  await back.click()
  await expect(training.getByText('准备', { exact: true })).toBeVisible()
  const album = page.waitForEvent('download')
  await back.click()
  const download = await album
  const played = (Date.now() - begun - AWAY) / 1000
  expect(download.suggestedFilename()).toMatch(/^长号初级 \d{4}-\d\d-\d\d\.\w+$/)
  const film = await measure(page, download.url())
  expect(film.width).toBeGreaterThan(0)
  expect(film.seconds).toBeGreaterThan(5)
  expect(film.seconds).toBeLessThan(played)
  expect(film.loudest).toBeGreaterThan(0.01)
  await expect(page.locator('video.camera')).toHaveCount(0)
  await expect(page.getByRole('button', { name: '开始第一次练习' })).toBeVisible()
})

test('without a camera the training goes on, until nobody sees it', async ({ page }) => {
  await watchQuestions(page, false)
  const training = await open(page, 'primary')
  await training.getByRole('button', { name: '开始' }).click()
  await expect(page.getByText('录像没有开始')).toBeVisible()
  await expect(training.getByText('吸气', { exact: true })).toBeVisible()
  await expect(training.getByLabel('正在录像')).toHaveCount(0)
  await training.locator('body').evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await expect(training.getByRole('button', { name: '开始' })).toBeVisible()
})
