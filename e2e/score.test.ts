import { expect, type FrameLocator, type Page, test } from '@playwright/test'
import type { PageParams } from '../src/phone/storage/keys'
import { type Played, soundOf } from './take'
import { start } from './view'

/** Four bars of crotchets, from C up to C and down again. */
const SCALE = 'Flute-sy-1-1-1'
const NOTES = [60, 62, 64, 65, 67, 69, 71, 72]

/** The clicks begin half a second after the microphone was opened, when the clocks were compared. */
const FIRST_NOTE = 0.5 + 0.05 + 4.5

/** The first two bars, one note a second. */
const scale = (): Played[] => NOTES.map((pitch, i) => ({ pitch, start: FIRST_NOTE + i, length: 0.95 }))

async function open(
  page: Page,
  {
    sound,
    query = '',
    id = SCALE,
    piece = {},
  }: { sound?: Played[]; query?: string; id?: string; piece?: Partial<PageParams> } = {},
) {
  const clicks = [4, 3, 2, 1].map((beats) => FIRST_NOTE - beats)
  await page.route(/\/take\.wav$/, (route) =>
    route.fulfill({ contentType: 'audio/wav', body: soundOf(sound ?? scale(), clicks) }),
  )
  await start(page, '', `?microphone=/take.wav&${query}`)
  await page.evaluate(
    async ([id, piece]) => {
      const answer = await fetch(`/scores/cloudMusicXML/${id}.d`)
      await phone.files.write(`_documents/cloudMusicXML/${id}.d`, await answer.text())
      phone.storage.set('LOAD_MUSIC_PARAMS', {
        musicId: id,
        musicScoreId: id,
        musicScoreName: 'C大调音阶',
        musicInstrument: id.split('-')[0]!,
        musicScorePath: `/_documents/cloudMusicXML/${id}.d`,
        handPostionPath: '/_documents/musicHandPosition/FluteHP.json',
        musicScoreLocal: true,
        objectId: '',
        pageType: 'DETECT',
        deviceType: 'phone',
        ...piece,
      })
      phone.webviews.create('music', 'MUSIC_WEBVIEW').show()
    },
    [id, piece] as const,
  )
  const view = page.frameLocator('#MUSIC_WEBVIEW')
  await expect(view.getByRole('button', { name: '选段' })).toBeVisible({ timeout: 15_000 })
  return view
}

const runs = (page: Page) =>
  page.evaluate(() => phone.database.select('tolvData', { sql: 'SELECT * FROM TRAINLIST ORDER BY startDateTime' }))

/** Taps the place of a note, in shares of the music. */
async function tapNote(view: FrameLocator, step: number) {
  const canvas = view.locator('#score-canvas')
  const { width, height } = await canvas.evaluate(({ clientWidth, clientHeight }) => ({
    width: clientWidth,
    height: clientHeight,
  }))
  void height
  await canvas.click({ position: { x: ((step % 16) + 1.2) * (width / 17), y: 40 }, force: true })
}

test('a take with a wrong, a late and a missing note is judged, reviewed and kept', async ({ page }) => {
  test.setTimeout(90_000)
  page.on('response', (r) => r.status() === 404 && console.log(404, r.url()))
  const sound = scale()
  sound[2]!.pitch += 2
  sound[4]!.start += 0.6
  sound[4]!.length -= 0.6
  sound.splice(6, 1)
  const view = await open(page, { sound, query: 'device=iphone' })
  await page.setViewportSize({ width: 844, height: 390 })
  await page.screenshot({ path: '/tmp/h26/1.png' })
  await tapNote(view, 0)
  await tapNote(view, 5)
  await page.screenshot({ path: '/tmp/h26/2.png' })
  await view.getByRole('button', { name: '确定' }).click()
  await view.getByRole('button', { name: '评测' }).click()
  await page.screenshot({ path: '/tmp/h26/3.png' })
  await view.getByRole('button', { name: '开始' }).click()
  await page.waitForTimeout(3000)
  await page.screenshot({ path: '/tmp/h26/4.png' })
  await page.waitForTimeout(5000)
  await page.screenshot({ path: '/tmp/h26/5.png' })
  await expect(view.getByRole('dialog')).toBeVisible({ timeout: 20_000 })
  await page.screenshot({ path: '/tmp/h26/6.png' })
  await view.getByRole('button', { name: '查看具体分析' }).click()
  await page.waitForTimeout(1000)
  await page.screenshot({ path: '/tmp/h26/7.png' })
  await view.getByRole('button', { name: '回放' }).click()
  await page.waitForTimeout(2500)
  await page.screenshot({ path: '/tmp/h26/8.png' })
  await view.getByRole('button', { name: '暂停' }).click()
  await view.getByRole('button', { name: '返回' }).click()
  await page.waitForTimeout(500)
  await page.screenshot({ path: '/tmp/h26/9.png' })
  await view.getByRole('button', { name: '返回' }).click()
  await expect(page.locator('#MUSIC_WEBVIEW')).toHaveCount(0)
  console.log(
    await runs(page).then(([run]) => [run!.mistakePitch, run!.compositeScore]),
    await page.evaluate(() => phone.storage.text('ANDROID_START_TIME')),
  )
  const { log } = JSON.parse(
    await page.evaluate(async () => {
      const [run] = await phone.database.select('tolvData', { sql: 'SELECT * FROM TRAINLIST' })
      return phone.files.readText(String(run!.pitchRecord))
    }),
  )
  const r = JSON.parse(
    await page.evaluate(async () => {
      const [run] = await phone.database.select('tolvData', { sql: 'SELECT * FROM TRAINLIST' })
      return phone.files.readText(String(run!.scoreRecord))
    }),
  )
  console.log(
    (r.firstNoteOffset * 4) / 1024,
    log
      .filter((f: any, i: number) => i && Number(f.volume) > Number(log[i - 1].volume) + 10)
      .map((f: any) => f.timeStr)
      .join(' '),
    log.length,
  )
})
