// Plays a study to the score page and keeps what it makes of it, for the example data: npx tsx tools/makeTake.ts
// Needs the running app (BASE, by default http://127.0.0.1:8080). Run it again when the study's score has changed.
import { chromium } from '@playwright/test'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Played, soundOf } from '../e2e/take'
import { openScore, putScore, start } from '../e2e/view'
import { compose } from '../server/scores/compose/compose'
import { midiOf } from '../server/scores/pitch'
import { chromium as path } from './build/chromium'

const STUDY = 'Flute-sy-3-2-2'
const FOLDER = join(import.meta.dirname, '../server/seed/clips/take')
/** Seconds after the microphone was opened: the clocks are compared, then four clicks count in. */
const FIRST_NOTE = 0.55 + 4.5

/** One line of the study, a crotchet a second; one note comes out wrong. */
function played(): Played[] {
  let at = FIRST_NOTE
  const notes = compose(STUDY)!
    .bars.slice(0, 4)
    .flatMap(({ staves }) => staves[0]!)
    .map(({ pitches, length }) => {
      const start = at
      at += 4 * length
      return { pitch: midiOf(pitches[0]!), start, length: 4 * length - 0.05 }
    })
  notes[9]!.pitch += 1
  return notes
}

const browser = await chromium.launch({
  executablePath: path(),
  args: ['--use-fake-ui-for-media-stream', '--autoplay-policy=no-user-gesture-required'],
})
const baseURL = process.env.BASE ?? 'http://127.0.0.1:8080'
const page = await browser.newPage({ baseURL, viewport: { width: 844, height: 390 }, hasTouch: true })
const clicks = [4, 3, 2, 1].map((beats) => FIRST_NOTE - beats)
await page.route(/\/take\.wav$/, (route) =>
  route.fulfill({ contentType: 'audio/wav', body: soundOf(played(), clicks) }),
)
await start(page, '', '?microphone=/take.wav&device=iphone')
await putScore(page, STUDY)
const view = await openScore(page, STUDY, { musicScoreName: '练习曲2' })
const tap = (name: string) => view.getByRole('button', { name, exact: true }).click()
await view.getByText('请选择练习起始小节').waitFor()
const canvas = view.locator('#score-canvas')
const width = await canvas.evaluate(({ clientWidth }) => clientWidth)
for (const place of [0.1, 0.95]) await canvas.click({ position: { x: place * width, y: 40 } })
for (const name of ['确定', '评测', '开始']) await tap(name)
await view.getByRole('dialog').waitFor({ timeout: 60_000 })
await tap('查看具体分析')
await tap('返回')
await view.getByRole('button', { name: '返回' }).dblclick()
await page.locator('#MUSIC_WEBVIEW').waitFor({ state: 'detached' })

const [run] = await page.evaluate(() => phone.database.select('tolvData', { sql: 'SELECT * FROM TRAINLIST' }))
const [{ file }] = JSON.parse(String(run!.fieldRsvd3)) as [{ file: Record<string, string> }]
mkdirSync(FOLDER, { recursive: true })
for (const path of Object.values(file)) {
  const bytes = await page.evaluate(async (path) => [...new Uint8Array(await phone.files.readBytes(path))], path)
  writeFileSync(join(FOLDER, `flute-study.${path.split('.').at(-1)}`), Buffer.from(bytes))
}
await browser.close()
// `server/seed/practice.ts` tells them too
console.log('score and wrong notes:', run!.compositeScore, run!.mistakePitch)
