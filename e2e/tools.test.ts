import { expect, type Page, test } from '@playwright/test'
import type { RecordKeys } from '../src/phone/storage/keys'
import { inRoom, INSTRUMENTS, RANGES, recorded, SILENCE, steadied } from '../tools/sounds/notes'
import { readingsOf } from '../tools/sounds/readings'
import { readPicture, readQrCode } from './qrCode'

test('every instrument is named and judged at once, from its lowest note to its highest, and stands still', async ({
  page,
}) => {
  test.slow()
  await page.goto('/static/sounds/LICENSE.txt')
  for (const instrument of INSTRUMENTS) {
    const notes = RANGES[instrument]
    const takes = await recorded(page, instrument, notes)
    takes.forEach((take, i) => {
      const note = notes[i]!
      const name = `${instrument} ${note}`
      const centsHeard = (sound: Float32Array) =>
        readingsOf(inRoom(sound)).map(({ time, pitch }) => ({ time: time - SILENCE, cents: 100 * (pitch - note) }))
      const isSettled = ({ time }: { time: number }) => time > 0.45

      const played = centsHeard(take)
      const settled = played.filter(isSettled).map(({ cents }) => cents)
      expect.soft(played[0]!.time, `${name}: first reading`).toBeLessThan(0.26)
      expect.soft(Math.max(...played.map(({ cents }) => Math.abs(cents))), `${name}: farthest`).toBeLessThan(30)
      // what is left of a vibrato of 50 cents
      expect.soft(Math.max(...settled) - Math.min(...settled), `${name}: swing`).toBeLessThan(18)

      const steady = centsHeard(steadied(take, note)).filter(isSettled)
      expect.soft(Math.max(...steady.map(({ cents }) => Math.abs(cents))), `${name}: off`).toBeLessThan(1)
    })
  }
})

type Tool = 'tuner' | 'metronome' | 'noiseDetect' | 'qrcode'

/** The app, which lists every microphone and every click of its documents. */
async function launch(page: Page, query = '') {
  await page.addInitScript(() => {
    const app = top as typeof window
    if (window === app) Object.assign(app, { microphones: [], clicks: [] })
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      app.microphones.push(...stream.getAudioTracks())
      return stream
    }
    const { start, stop } = AudioBufferSourceNode.prototype
    const clicks = new WeakMap<AudioBufferSourceNode, Click>()
    AudioBufferSourceNode.prototype.start = function (at = 0, ...rest) {
      const click = { at, late: this.context.currentTime - at, end: Infinity }
      clicks.set(this, click)
      app.clicks.push(click)
      return start.call(this, at, ...rest)
    }
    AudioBufferSourceNode.prototype.stop = function (at = 0) {
      clicks.get(this)!.end = at
      return stop.call(this, at)
    }
  })
  await page.goto(`/${query}#/pages/test/test`)
  await page.locator('[data-route="pages/test/test"]').waitFor()
}

interface Click {
  at: number
  /** Seconds that the order came after its time. */
  late: number
  end: number
}
declare global {
  var microphones: MediaStreamTrack[]
  var clicks: Click[]
}

async function openTool(page: Page, tool: Tool, records: Partial<RecordKeys> = {}) {
  await page.evaluate(
    ([tool, records]) => {
      const { phone } = window.phoneHost!.connect(window)
      for (const [key, record] of Object.entries(records)) phone.storage.set(key as 'ANSWER_ID', record as never)
      phone.webviews.create(tool, 'TOOL').show()
    },
    [tool, records] as const,
  )
  return page.frameLocator('#TOOL')
}

const pressBack = (page: Page) => page.evaluate(() => window.bench!.back())

for (const [tool, metroType] of [
  ['tuner', 'tuner-mode'],
  ['metronome', 'follow-pitch'],
  ['noiseDetect', ''],
] as const)
  for (const after of [50, 400, 'listening'] as const)
    test(`${tool}, left after ${after === 'listening' ? 'it began to listen' : `${after} ms`}, leaves no view and no microphone behind`, async ({
      page,
    }) => {
      await launch(page)
      await openTool(page, tool, { HYBRID_TUNNER_PARAMS: { metroType } })
      if (after === 'listening') await page.waitForFunction(() => microphones.some((one) => one.readyState === 'live'))
      else await page.waitForTimeout(after)
      await pressBack(page)
      await page.waitForTimeout(1000)
      await expect(page.locator('#TOOL')).toHaveCount(0)
      const states = () => page.evaluate(() => microphones.map(({ readyState }) => readyState))
      await expect.poll(states).not.toContain('live')
    })

test('a tuner that hears nothing says so, and closes', async ({ page }) => {
  await page.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotFoundError'))
  })
  await launch(page)
  await openTool(page, 'tuner', { HYBRID_TUNNER_PARAMS: { metroType: 'tuner-mode' } })
  await expect(page.getByText('麦克风打不开')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.locator('#TOOL')).toHaveCount(0)
})

test('the metronome keeps its grid while the page is busy, and is silent once stopped', async ({ page }) => {
  // a machine with other work blocks the page for longer than it plans ahead
  const leftOut = new Set<number>()
  page.on('console', (message) => {
    const place = /click left out (\d+)/.exec(message.text())?.[1]
    if (place) leftOut.add(Number(place))
  })
  await launch(page)
  const view = await openTool(page, 'metronome', { HYBRID_TUNNER_PARAMS: { metroType: 'metro' } })
  await view.getByRole('button', { name: '一拍四下' }).click()
  await view.getByRole('button', { name: '开始' }).click()
  await page.evaluate(async () => {
    for (let i = 0; i < 30; i++) {
      const end = performance.now() + 60
      while (performance.now() < end);
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
  })
  // the next click is queued, and has not begun
  await view.getByRole('button', { name: '停止' }).evaluate(async (button: HTMLElement) => {
    const { clicks } = top as typeof window
    const before = clicks.length
    while (clicks.length === before) await new Promise((resolve) => setTimeout(resolve))
    button.click()
  })
  await page.waitForTimeout(300)
  const heard = await page.evaluate(() => clicks)
  expect(heard.length).toBeGreaterThan(9)
  const places = Array.from({ length: heard.length + leftOut.size }, (_, i) => i).filter((i) => !leftOut.has(i))
  heard.forEach(({ at, late }, i) => {
    expect(late).toBeLessThan(0)
    expect(at - heard[0]!.at).toBeCloseTo((places[i]! - places[0]!) / 4, 3)
  })
  const last = heard.at(-1)!
  expect(last.end, 'the queued click').toBeLessThan(last.at)
})

test('a poster is saved, can be scanned, and goes to the messenger', async ({ page }) => {
  await page.setViewportSize({ width: 375, height: 812 })
  await launch(page)
  const answer = { id: 'a1b2c3d4e5', url: '/static/musician/defaultAvatar.png', name: '小音符', qrconfig: 'activity21' }
  const view = await openTool(page, 'qrcode', { ANSWER_ID: answer })
  const { width, height, isDark } = await readPicture(page, '_doc/code.png')
  // three pixels for each of its own, whatever this screen has
  expect([width, height]).toEqual([1068, 1900])
  // 75 units wide, 30 from the right and 195 from the bottom
  const code = { left: 356.25 * (1 - 105 / 375), top: 633.65 * (1 - 195 / 1000) - 71.25, side: 71.25 }
  const isCodeDark = (x: number, y: number) => isDark(3 * (code.left + x), 3 * (code.top + y))
  expect(readQrCode(isCodeDark, code.side)).toBe(`${new URL(page.url()).origin}/tolvAppFindWeb/activity?id=a1b2c3d4e5`)

  await view.getByRole('button', { name: '分享到微信' }).click()
  await view.getByRole('button', { name: '朋友圈' }).click()
  await expect(page.frameLocator('#outside').locator('img').first()).toBeVisible()
})
