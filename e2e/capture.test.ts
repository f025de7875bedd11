/*
 * Runs the capture and file functions in a real browser and checks what they stored by requesting
 * the addresses they return. The functions are bundled once before the tests; `open` then loads
 * the app, adds an empty iframe to it and puts the bundle there, so a test calls them as
 * `window.services` of that frame. Through `window.parent.phoneHost` a test reaches the phone
 * underneath, to prepare files and storage or to look at them afterwards.
 */
import { expect, test, type Frame, type Page } from '@playwright/test'
import sharp from 'sharp'
import type * as services from './captureServices'
import { bundle } from './services'

// scripts of the test run inside the pages
test.use({ bypassCSP: true })

declare global {
  interface Window {
    services: typeof services
  }
}

let script = ''
test.beforeAll(async () => {
  script = await bundle('../../e2e/captureServices.ts', 'services')
})

/** A document over the app's phone that has the services to itself. */
async function open(page: Page): Promise<Frame> {
  // The route has to stand before the iframe asks for this address. Its document is only a
  // doctype, so no other script shares the frame with the bundle.
  await page.route('**/services.html', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }))
  await page.goto('/')
  await page.waitForFunction(() => window.phoneHost)
  await page.evaluate(async () => {
    const frame = Object.assign(document.createElement('iframe'), { src: '/services.html' })
    document.body.append(frame)
    // Without this wait the script could land in the frame's initial blank document and be lost
    // when `/services.html` replaces it.
    await new Promise((loaded) => (frame.onload = loaded))
  })
  const frame = page.frame({ url: /services\.html$/ })!
  await frame.addScriptTag({ content: script })
  return frame
}

test('a sound is recorded until it is stopped, and everybody can hear it then', async ({ page }) => {
  const frame = await open(page)
  const { code, url } = await frame.evaluate(() => {
    const microphones = window.parent.navigator.mediaDevices
    const open = microphones.getUserMedia.bind(microphones)
    // The stop is timed from the moment the microphone is open, not from the call, so about 1.5 s
    // are recorded however long opening takes. `bind` above is needed because a detached
    // `getUserMedia` throws.
    microphones.getUserMedia = async (options) => {
      const sound = await open(options)
      setTimeout(() => window.services.stopAudioCapture(), 1500)
      return sound
    }
    return window.services.startAudioCapture()
  })
  expect(code).toBe(200)
  const answer = await page.request.get(url)
  expect(answer.headers()['content-type']).toBe('audio/mpeg')
  // 5000 bytes in 1.5 s are roughly 27 kbit/s, so a file with little more than headers fails.
  expect((await answer.body()).length).toBeGreaterThan(5000)
})

test('pictures of one name keep apart', async ({ page }) => {
  const frame = await open(page)
  const chooser = page.waitForEvent('filechooser')
  // Not awaited here: the upload can only finish after `setFiles` below has answered the chooser.
  const uploaded = frame.evaluate(() => window.services.uploadImg())
  const picture = (width: number) =>
    sharp({ create: { width, height: 40, channels: 3, background: '#61c8e8' } })
      .jpeg()
      .toBuffer()
  // The widths 60 and 70 serve as marks: with equal names, they alone tell which picture an
  // address leads to.
  const pictures = await Promise.all([60, 70].map(picture))
  // A raw `#` in an address would begin the fragment and cut off the rest; the space, the Chinese
  // letters and the capital extension test the naming further.
  const name = '照片 #1.JPG'
  await (await chooser).setFiles(pictures.map((buffer) => ({ name, mimeType: 'image/jpeg', buffer })))
  const answers = await Promise.all((await uploaded).map(({ url }) => page.request.get(url)))
  const widths = answers.map(async (answer) => (await sharp(await answer.body()).metadata()).width)
  expect(await Promise.all(widths)).toEqual([60, 70])
  expect(answers[0]!.headers()['content-type']).toBe('image/jpeg')
})

test('a take goes to the file service, and an upload without a file fails', async ({ page }) => {
  const frame = await open(page)
  const [address, none] = await frame.evaluate(async () => {
    const { phone } = window.parent.phoneHost!.connect(window)
    await phone.files.write('_documents/take.txt', 'take')
    const { uploadFileToOss } = window.services
    // The file was written without a leading slash and is uploaded with one, so both forms must
    // name the same file. The failing upload resolves with a word; a rejection would end the
    // `evaluate`.
    return [await uploadFileToOss('/_documents/take.txt'), await uploadFileToOss('/_documents/none')]
  })
  expect(await (await page.request.get(address!)).text()).toBe('take')
  expect(none).toBe('Fail')
})

test('scores and charts come from the score store, one that is missing aside', async ({ page }) => {
  const frame = await open(page)
  const seen = await frame.evaluate(async () => {
    const { phone } = window.parent.phoneHost!.connect(window)
    const { asResourceLoad, checkBeforeEntering, downLoadFiles } = window.services
    const { packageVer, resourceList } = await asResourceLoad()
    phone.storage.set('resourceList', {
      packageVer,
      resourceList: resourceList.map((item) => ({ ...item, downloadFlag: '1' })),
    })
    const store = `${location.origin}/scores`
    // One missing file rejects the whole call with a list of addresses, yet the Horn files beside
    // it must still arrive, as the folder listings below show. Cutting off the store leaves
    // `/cloudMusicXML/Kazoo-sy-1-1.d`.
    const missing = await downLoadFiles([
      { localUrl: '_doc/musicHP/HornHP.zip', netUrl: `${store}/musicHP/HornHP.zip` },
      { localUrl: '_documents/cloudMusicXML/Kazoo-sy-1-1.d', netUrl: `${store}/cloudMusicXML/Kazoo-sy-1-1.d` },
      { localUrl: '_documents/cloudMusicXML/Horn-sy-1-1-1.d', netUrl: `${store}/cloudMusicXML/Horn-sy-1-1-1.d` },
    ]).catch((missing: string[]) => missing.map((address) => address.replace(store, '')))
    const ready = await checkBeforeEntering('Horn-sy-1-1-1', '20201020')
    const names = async (folder: string) => (await phone.files.list(folder)).map(({ name }) => name)
    const installed = phone.storage.get('resourceList')!.resourceList.at(-1)!.resName
    return [missing, ready, await names('_doc/musicHP'), await names('_doc/musicImg'), installed]
  })
  expect(seen).toEqual([['/cloudMusicXML/Kazoo-sy-1-1.d'], true, ['HornHP'], ['Horn-sy-1-1-1.png'], 'HornHP.zip'])
})
