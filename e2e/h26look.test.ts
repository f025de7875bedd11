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

async function open(page: Page, { sound, query = '', id = SCALE, piece = {} }: { sound?: Played[]; query?: string; id?: string; piece?: Partial<PageParams> } = {}) {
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
  const { width, height } = await canvas.evaluate(({ clientWidth, clientHeight }) => ({ width: clientWidth, height: clientHeight }))
  void height
  await canvas.click({ position: { x: ((step % 16) + 1.2) * (width / 17), y: 40 }, force: true })
}


for (const [name, query, size, id, piece] of [
  ['android', 'device=android', [390, 844], 'Flute-sy-2-3-1', {}],
  ['ipad', 'device=ipad', [820, 1180], 'Flute-sy-2-3-1', { deviceType: 'iPad' }],
  ['iphone', 'device=iphone', [390, 844], 'Flute-sy-2-3-1', {}],
  ['piano', 'device=iphone', [844, 390], 'Piano-sy-5-1-2', {}],
] as const)
  test('look ' + name, async ({ page }) => {
    test.setTimeout(90_000)
    page.on('console', (m) => m.type() === 'error' && console.log(m.text()))
    const shot = (n: string) => page.screenshot({ path: `/tmp/h26/look-${name}-${n}.png` })
    await page.setViewportSize({ width: size[0], height: size[1] })
    const view = await open(page, { query, id, piece: piece as object })
    await page.waitForTimeout(500)
    await shot('start')
    await view.getByRole('button', { name: '视唱' }).click()
    await page.waitForTimeout(300)
    if (name !== 'piano') await view.getByRole('button', { name: '唱名' }).click()
    else await view.getByRole('button', { name: '弹奏的手' }).click()
    await page.waitForTimeout(300)
    await shot('sing')
    if (name === 'piano') await view.getByRole('button', { name: '左手' }).last().click()
    await view.getByRole('button', { name: /速度/ }).click()
    await page.waitForTimeout(300)
    await shot('metro')
    await view.getByRole('button', { name: '关闭' }).click()
    await view.getByRole('button', { name: '开始' }).click()
    await page.waitForTimeout(4000)
    await shot('count')
    await page.waitForTimeout(4000)
    await shot('play')
    await view.getByRole('button', { name: '停止' }).click()
    await page.waitForTimeout(800)
    await shot('pause')
    if (name !== 'piano') {
    await view.getByRole('button', { name: '重新开始' }).click()
    await view.getByRole('button', { name: '识谱' }).click()
    await view.getByRole('button', { name: '指法' }).click()
    await view.getByRole('button', { name: '开始' }).click()
    await page.waitForTimeout(3500)
    await shot('follow')
    }
  })
