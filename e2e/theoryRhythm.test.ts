import type { Page } from '@playwright/test'
import { newQuestion } from '../src/webviews/musicTheory/exercises/bank/question'
import type { PaperInfo, Questioninfo, ToneNote } from '../src/webviews/musicTheory/shared/records'
import { loudness } from '../tools/sounds/measure'
import { expect, test } from './app'

const APP = '/hybrid/html/pages/musicTheory/index.html'

/** Opens a paper of one question. */
async function ask(page: Page, question: Questioninfo) {
  const paper: PaperInfo = { questionList: [question], papertype: 'train', title1: '专项训练', title2: '', index: 0 }
  await page.addInitScript((text) => {
    localStorage.setItem('theory.question', text)
    localStorage.setItem('theory.questionState', '1')
  }, JSON.stringify(paper))
  await page.goto(`${APP}#/train/apaperList?type=reAnswer`)
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

const note = (tone: string, duration: string): ToneNote => ({ tone, pitch: 4, sharp: '', duration })
const staff = (toneList: ToneNote[]) => ({ initQuestion: { TimeSignature: '2/4', Clef: 'treble', toneList } })

/** The middles of notes on the screen: heads are signs of the font. */
const headsOf = (page: Page, within: string) =>
  page.locator(`${within} .vf-notehead`).evaluateAll((heads) =>
    heads.map((head) => {
      const { x, y, width, height } = head.getBoundingClientRect()
      return { x: x + width / 2, y: y + height / 2 }
    }),
  )

for (const [width, height] of [
  [390, 844],
  [844, 390],
  [820, 1180],
] as const)
  test.describe(`${width} × ${height}`, () => {
    test.use({ viewport: { width, height } })

    test('a touch on a note of a rhythm chooses it; the written line is right', async ({ page }) => {
      const line = [note('F', '4'), { ...note('F', '8'), group: 2 }, { ...note('F', '8'), barLine: '1' as const }]
      await ask(
        page,
        newQuestion('listendictatetempo', 1, {
          title1: '基本节奏型',
          tag1: '',
          typeList: ['tempo'],
          lineCount: 1,
          question: staff(line),
          questionAnswer: { content: line },
        }),
      )
      await expect(page.getByRole('button', { name: '删除', exact: true })).toBeInViewport({ ratio: 1 })
      await press(page, '基本1')
      await press(page, '基本1')
      const [, second] = await headsOf(page, '#listenBoo')
      await page.touchscreen.tap(second!.x, second!.y)
      const { x, y, width, height } = (await page.locator('#lineSvgId').boundingBox())!
      expect(second!.x > x && second!.x < x + width && second!.y > y && second!.y < y + height).toBe(true)
      await press(page, '基本2')
      await press(page, '查看答案')
      await expect(page.getByText('正确', { exact: true })).toBeVisible()
    })

    test('a touch on a note of a dictation goes on behind it', async ({ page }) => {
      const question = staff([note('F', '4'), note('F', '4')])
      await ask(
        page,
        newQuestion('dictatetempo', 1, { title1: '', tag1: '', question, questionAnswer: { content: ['4', '4'] } }),
      )
      for (const name of ['四分音符', '二分音符', '四分音符']) await press(page, name)
      const [, half] = await headsOf(page, '#listenBoo')
      for (const side of [-3, 3]) {
        await page.touchscreen.tap(half!.x + side, half!.y + side)
        await press(page, '删除')
        await press(page, side < 0 ? '二分音符' : '查看答案')
      }
      await expect(page.getByText('正确', { exact: true })).toBeVisible()
    })

    test('a bar line comes where the melody is touched, and goes again', async ({ page }) => {
      await ask(
        page,
        newQuestion('drawbarline', 1, {
          title1: '',
          tag1: '',
          question: staff([...'CDEFGAGE'].map((tone) => note(tone, '8'))),
          questionAnswer: { content: [4] },
        }),
      )
      await page.locator('.melody .vf-notehead').first().waitFor()
      const heads = await headsOf(page, '.melody')
      const between = (i: number) => [(heads[i - 1]!.x + heads[i]!.x) / 2, (heads[i - 1]!.y + heads[i]!.y) / 2] as const
      for (const place of [4, 6, 6]) await page.touchscreen.tap(...between(place))

      const expectLine = async (staves: number) => {
        const lines = page.locator('.melody > svg rect')
        await expect(lines).toHaveCount(staves)
        const heads = await headsOf(page, '.melody')
        // upright notes go on to the right, turned ones downwards
        const way = heads[0]!.x < heads[7]!.x - 50 ? 'x' : 'y'
        for (const stave of Array(staves).keys()) {
          const [before, after] = heads.slice(8 * stave + 3)
          const line = (await lines.nth(stave).boundingBox())![way]
          expect(line - before![way]).toBeGreaterThan(5)
          expect(after![way] - line).toBeGreaterThan(5)
        }
      }
      await expectLine(1)
      await press(page, '查看答案')
      await expect(page.getByText('正确', { exact: true })).toBeVisible()
      await expectLine(2)
    })
  })

test('a finger leads down the turned solution, to the lessons', async ({ page }) => {
  const question = { title1: '', tag1: '', question: staff([note('F', '2')]), questionAnswer: { content: ['2'] } }
  await ask(page, newQuestion('dictatetempo', 1, question))
  await press(page, '查看答案')
  const lesson = page.getByRole('link').first()
  // the solution comes with its staves; what isn't there yet is in no viewport either
  await lesson.waitFor({ state: 'attached' })
  await expect(page.locator('.staff-area .vf-notehead')).not.toHaveCount(0)
  await expect(lesson).not.toBeInViewport()
  // notes lead it, too
  const [{ x, y }] = (await headsOf(page, '.staff-area')) as [{ x: number; y: number }]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(380, y, { steps: 5 })
  await page.mouse.up()
  await expect(lesson).toBeInViewport()
})

declare global {
  interface Window {
    /** What goes to the loudspeaker, from the first sound on. */
    recorded: { rate: number; samples: number[] }
  }
}

test('the clicks that count in are as loud as the rhythm', async ({ page }) => {
  await page.addInitScript(() => {
    const connect = AudioNode.prototype.connect as (this: AudioNode, ...to: unknown[]) => AudioNode
    AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
      if (to[0] instanceof AudioDestinationNode) {
        const ear = (this.context as AudioContext).createScriptProcessor(4096, 1, 1)
        const { samples } = (window.recorded = { rate: this.context.sampleRate, samples: [] as number[] })
        ear.onaudioprocess = ({ inputBuffer }) => {
          const sound = [...inputBuffer.getChannelData(0)]
          if (samples.length || sound.some(Boolean)) samples.push(...sound)
        }
        connect.call(this, ear)
        connect.call(ear, to[0])
      }
      return connect.apply(this, to)
    } as typeof AudioNode.prototype.connect
  })
  const line = ['4', '4', '16', '16', '16', '16', '4'].map((duration) => note('F', duration))
  await ask(
    page,
    newQuestion('listendictatetempo', 1, {
      title1: '',
      tag1: '',
      question: staff(line),
      questionAnswer: { content: line },
    }),
  )
  await page.locator('.hear-again').click()
  const seconds = () =>
    page.evaluate(() => (window.recorded ? window.recorded.samples.length / window.recorded.rate : 0))
  await expect.poll(seconds, { timeout: 20_000 }).toBeGreaterThan(8)

  const { rate, samples } = await page.evaluate(() => window.recorded)
  /** Of the loudest 200 ms of each second: so long an ear sums up. */
  const beats = Array.from({ length: 8 }, (_, beat) =>
    Math.max(
      ...Array.from({ length: 9 }, (_, i) => {
        const from = (beat + i / 10) * rate
        return loudness(samples.slice(from, from + 0.2 * rate), rate)
      }),
    ),
  )
  for (const click of beats.slice(0, 4))
    for (const sound of beats.slice(4)) expect(Math.abs(click - sound)).toBeLessThan(3)
})
