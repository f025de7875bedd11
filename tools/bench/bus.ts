import type { Browser, BrowserContext, Page, Request } from '@playwright/test'
import { newPhone, say } from './figures.ts'
import { slowLine } from './slowLine.ts'

/** A phone of middle age against this machine. */
const SLOWER = 4
/** After that the app has what it keeps for later. */
const REST = 45_000 // ms

const front = (page: Page, route: string) => page.locator(`[data-route="${route}"]:not(.below)`).waitFor()
const show = (page: Page, route: string) =>
  page.evaluate((route) => window.phoneHost!.connect(window).phone.pages.switchTab(`/${route}`), route)

/** Says how long people wait, and for what: the requests, how many had to wait for another, and their weight. */
async function wait(what: string, context: BrowserContext, run: () => Promise<unknown>) {
  const done: { start: number; end: number; bytes: number }[] = []
  const finished = async (request: Request) => {
    const response = await request.response()
    // what the phone keeps costs no line
    if (!response || request.serviceWorker() || response.fromServiceWorker()) return
    const { startTime, responseEnd } = request.timing()
    const { responseBodySize: bytes } = await request.sizes()
    done.push({ start: startTime, end: startTime + responseEnd, bytes })
  }
  context.on('requestfinished', finished)
  const start = performance.now()
  await run()
  const time = performance.now() - start
  context.off('requestfinished', finished)

  let inRow = 0
  let free = 0
  for (const { start, end } of done.toSorted((a, b) => a.end - b.end))
    if (start >= free) [inRow, free] = [inRow + 1, end]
  const kib = done.reduce((sum, { bytes }) => sum + bytes, 0) / 1024
  say(
    `on a bus: ${what}`,
    `${(time / 1000).toFixed(1)} s, ${done.length} requests, ${inRow} in a row, ${Math.round(kib)} KiB`,
  )
}

/** What the app costs on an older phone with a line of 150 ms and 1.6 Mbit/s. */
export async function benchBus(chrome: Browser, port: number) {
  const end = await slowLine(port + 2000, port)
  const origin = `http://localhost:${port + 2000}`
  const newPage = async (context: BrowserContext) => {
    const page = await context.newPage()
    await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
    return page
  }
  const newVisitor = () => newPhone(chrome, { permissions: ['microphone'], serviceWorkers: 'allow' })

  const link = await newVisitor()
  const paper = await newPage(link)
  await wait('a theory paper by link', link, async () => {
    await paper.goto(`${origin}/hybrid/html/pages/musicTheory/index.html#/train/apaperList?type=pitchIdentify`)
    await paper.getByText('1/15').waitFor()
  })
  await link.close()

  const phone = await newVisitor()
  let page = await newPage(phone)
  await wait('first visit, until somebody can sign in', phone, async () => {
    await page.goto(origin)
    await front(page, 'pages/userLogin/userLogin')
  })
  await page.waitForTimeout(REST)
  await page.close()

  page = await newPage(phone)
  await wait('second visit', phone, async () => {
    await page.goto(origin)
    await front(page, 'pages/userLogin/userLogin')
  })
  await page.close()

  // a pupil with a camp, who plays the flute
  page = await newPage(phone)
  await page.goto(`${origin}/?user=13800000002#/pages/test/test`)
  await front(page, 'pages/test/test')
  await page.evaluate(() => {
    const place = { typeIndex: 0, typeName: 'sy', instrumentName: 'Flute', instrumentNameCn: '长笛', levelIndex: 0 }
    window.phoneHost!.connect(window).phone.storage.set('trainIndex', place)
  })
  for (const [name, route, text] of [
    ['师生陪练', 'pages/musicClassRoom/musicCamp/musicCamp', '缴费记录'],
    ['我', 'pages/my/my', '我的老师'],
    ['AI陪练', 'pages/music/train/train', 'C大调音阶'],
  ] as const)
    await wait(`the tab ${name}`, phone, async () => {
      await show(page, route)
      await page.locator(`[data-route="${route}"]`).getByText(text).first().waitFor()
    })
  await page.waitForTimeout(5000)
  await wait('a score to play', phone, async () => {
    await page.getByRole('button', { name: 'C大调音阶' }).click()
    await page.frameLocator('#MUSIC_WEBVIEW').getByRole('button', { name: '视唱', exact: true }).waitFor()
  })
  await phone.close()
  end()
}
