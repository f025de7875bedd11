import { expect, test, type Page } from '@playwright/test'
import { start } from './view'

type Recorder = Awaited<ReturnType<typeof phone.plugins.create<'tolvScreenRecord'>>>
declare global {
  var recorder: Recorder
}

/** A recorder in the app's document, whose answers go to the log. */
async function record(page: Page, script = '') {
  await start(page, script)
  await page.evaluate(async () => {
    window.recorder = await phone.plugins.create('tolvScreenRecord')
    await recorder.setEventObserver({ RecordScreenCallback: (text) => log.push(JSON.parse(text)) })
  })
}
const answers = (page: Page) => page.evaluate(() => log.splice(0))
const done = (action: string) => ({ action, type: 'success', errorCode: '0' })
const failed = (action: string) => ({ action, type: 'fail', errorCode: '1' })

test('films the tab into the album, one film at a time', async ({ page }) => {
  await record(page)
  await page.evaluate(async () => {
    await recorder.GetRecordScreenPermission()
    await recorder.StartRecordScreen('100', 'true')
    await recorder.StartRecordScreen('{"title":"跟我练唱谱","delayStr":100}')
  })
  expect(await answers(page)).toEqual([done('start'), failed('start')])
  await page.waitForTimeout(1500)
  const album = page.waitForEvent('download')
  await page.evaluate(() => recorder.EndRecordScreen())
  const film = await album
  expect(film.suggestedFilename()).toMatch(/^\d{4}-\d\d-\d\d\.(mp4|webm)$/)
  expect(await answers(page)).toEqual([done('stop')])

  const address = film.url()
  const [width, height, seconds] = await page.evaluate(async (src) => {
    const video = Object.assign(document.createElement('video'), { src })
    await new Promise((loaded) => (video.onloadeddata = loaded))
    video.currentTime = 1e9
    await new Promise((ended) => (video.onseeked = ended))
    return [video.videoWidth, video.videoHeight, video.currentTime]
  }, address)
  expect(width! * height!).toBeGreaterThan(0)
  expect(seconds).toBeGreaterThan(0.5)

  await page.evaluate(() => recorder.EndRecordScreen())
  expect(await answers(page)).toEqual([failed('stop')])
})

test('starts nothing without consent, and not at all on a phone', async ({ page }) => {
  await record(page)
  await page.evaluate(async () => {
    const { mediaDevices } = navigator
    mediaDevices.getDisplayMedia = () => new Promise((share) => setTimeout(() => share(new MediaStream()), 5500))
    await recorder.StartRecordScreen('0')
    Object.assign(mediaDevices, { getDisplayMedia: undefined })
    const other = await phone.plugins.create('tolvScreenRecord')
    await other.setEventObserver({ RecordScreenCallback: (text) => log.push(JSON.parse(text)) })
    await other.GetRecordScreenPermission().catch(({ code }) => log.push(code))
    await other.StartRecordScreen('0')
  })
  expect(await answers(page)).toEqual([failed('start'), 'missing', failed('start')])
})

test('shows the camera in a window, and behind a page', async ({ page }) => {
  await record(page, `document.body.style.background = 'none'`)
  await page.evaluate(() => recorder.ShowVideoWithFrame('{"x":0.1,"y":0.5,"w":0.4,"h":0.2}'))
  const camera = page.locator('video.camera')
  await expect.poll(() => camera.evaluate((video: HTMLVideoElement) => video.videoWidth)).toBeGreaterThan(0)
  expect(await camera.boundingBox()).toEqual({ x: 39, y: 422, width: 156, height: 168.796875 })
  await page.evaluate(() => recorder.HiddenVideo())
  await expect(camera).toHaveCount(0)

  await page.evaluate(() => {
    const url = phone.webviews.address('tuner')
    return recorder.showBackCameraView(btoa(JSON.stringify({ url, key: 'musicScoreTrain', version: '0' })))
  })
  const view = page.locator('#CAMERA_WEBVIEW')
  await expect(view).toBeVisible()
  await view.contentFrame().getByText('Tap').click()
  await page.evaluate(() => window.bench!.back())
  await expect(view).toHaveCount(0)
  await expect(camera).toHaveCount(0)
})
