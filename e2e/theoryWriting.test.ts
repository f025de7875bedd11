import type { CDPSession, Page } from '@playwright/test'
import { newQuestion, onStaff } from '../src/webviews/musicTheory/exercises/bank/question'
import { nameOf, parseNoteName } from '../src/webviews/musicTheory/shared/music'
import type { PaperInfo, Questioninfo, ToneNote } from '../src/webviews/musicTheory/shared/records'
import { expect, test } from './app'

const APP = '/hybrid/html/pages/musicTheory/index.html'
/** From the lowest to the highest. */
const PLACES = 'F3 G3 A3 B3 C4 D4 E4 F4 G4 A4 B4 C5 D5 E5 F5 G5 A5 B5 C6 D6 E6'.split(' ')

/** Opens a paper of these questions. */
async function ask(page: Page, questionList: Questioninfo[]) {
  const paper: PaperInfo = { questionList, papertype: 'train', title1: '专项训练', title2: '' }
  await page.addInitScript((text) => {
    localStorage.setItem('theory.question', text)
    localStorage.setItem('theory.questionState', '1')
    localStorage.setItem('theory.questionIndex', '1')
  }, JSON.stringify(paper))
  await page.goto(`${APP}#/train/apaperList?type=reAnswer`)
  await page.locator('#secondSvgId').waitFor()
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

/** To the next question, or from the last one to the answer sheet. */
const goOn = (page: Page) => page.locator('footer .van-button').tap()

const answers = (page: Page) =>
  page.evaluate(() => {
    const { questionList } = JSON.parse(localStorage.getItem('theory.question')!) as PaperInfo
    return questionList.map(({ answer }) => answer.content as ToneNote[])
  })

/** The heights of the places on the screen, by the printed lines. */
async function heights(page: Page) {
  const lines = await page
    .locator('.vf-stave')
    .first()
    .locator('path')
    .evaluateAll((paths) => paths.map((path) => path.getBoundingClientRect().y))
  const [top, bottom] = [lines[0]!, lines[4]!]
  return PLACES.map((_, i) => bottom - ((i - PLACES.indexOf('E4')) * (bottom - top)) / 8)
}
const middleOf = async (page: Page) => {
  const { x, width } = (await page.locator('#secondSvgId').boundingBox())!
  return x + width / 2
}

interface Point {
  x: number
  y: number
}
async function drag(finger: CDPSession, from: Point, to: Point) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', from)
  await touch('touchMove', { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 })
  await touch('touchMove', to)
  await touch('touchEnd')
}
/** A millimetre: so much a finger errs, now to one side, now to the other. */
const MISS = 6
const missed = ({ x, y }: Point, i: number): Point => ({
  x: x + (i % 2 ? MISS : -MISS),
  y: y + (i % 4 < 2 ? MISS : -MISS),
})

for (const [width, height] of [
  [390, 844],
  [820, 1180],
] as const)
  test.describe(`${width} × ${height}`, () => {
    test.use({ viewport: { width, height } })

    test('a note comes where it is dragged', async ({ page }) => {
      const question = newQuestion('noteconstruction', 1, {
        title1: '',
        tag1: '',
        title2: 'c1',
        question: onStaff([]),
        questionAnswer: { content: [] },
      })
      await ask(page, Array<Questioninfo>(PLACES.length).fill(question))
      const finger = await page.context().newCDPSession(page)
      const x = await middleOf(page)
      for (const y of await heights(page)) {
        // never quite on the line
        await drag(finger, { x: x - 40, y: y + 2.5 }, { x, y: y + 2.5 })
        await goOn(page)
      }
      expect((await answers(page)).map(([note]) => nameOf(note!))).toEqual(PLACES)
    })

    test('a note comes where it is touched', async ({ page }) => {
      const question = newQuestion('keyinstepconstruction', 1, {
        title1: '',
        tag1: '',
        title2: 'c1',
        question: onStaff([]),
        questionAnswer: { content: [] },
      })
      const places = [0, 7, 13, 20]
      await ask(page, Array<Questioninfo>(places.length).fill(question))
      const ys = await heights(page)
      const x = await middleOf(page)
      for (const [i, place] of places.entries()) {
        // the whole stave is there for it
        await page.touchscreen.tap(x + 45 * i, ys[place]!)
        await goOn(page)
      }
      expect((await answers(page)).map(([note]) => nameOf(note!))).toEqual(places.map((place) => PLACES[place]))
    })

    test('an interval grows up from its given note where it is touched', async ({ page }) => {
      const question = newQuestion('intervalconstruction', 1, {
        title1: '',
        tag1: '',
        title2: '大三',
        questionAnswer: { content: [] },
        question: onStaff([{ ...parseNoteName('C4'), isQ: 'Y' }]),
      })
      await ask(page, Array<Questioninfo>(PLACES.length).fill(question))
      const x = await middleOf(page)
      for (const y of await heights(page)) {
        await page.touchscreen.tap(x, y - 2.5)
        await goOn(page)
      }
      // below the given note nothing is written
      const expected = PLACES.map((name, i) => (i < PLACES.indexOf('C4') ? '' : `C4 ${name}`))
      expect((await answers(page)).map((notes) => notes.map(nameOf).join(' '))).toEqual(expected)
    })

    test('a finger that errs by a millimetre writes a scale, and changes the note that it touches', async ({
      page,
    }) => {
      const question = newQuestion('scaleconstruction', 1, {
        title1: '',
        tag1: '',
        title5: { sharp: '', title: 'C大调' },
        question: onStaff([]),
        questionAnswer: { content: [] },
      })
      await ask(page, [question])
      const finger = await page.context().newCDPSession(page)
      const ys = await heights(page)
      const heightOf = (name: string) => ys[PLACES.indexOf(name)]!
      const boxes = await page.locator('.mark text').evaluateAll((heads) => heads.map((h) => h.getBoundingClientRect()))
      const columns = boxes.map(({ x, width }) => x + width / 2)

      const scale = 'C4 D4 E4 F4 G4 A4 B4 C5'.split(' ')
      // no tap before, and from right to left
      for (const i of [7, 6, 5, 4, 3, 2, 1, 0])
        await drag(finger, missed({ x: columns[i]!, y: heightOf('B4') }, i), { x: columns[i]!, y: heightOf(scale[i]!) })
      // a touch takes a note in hand, and leaves it where it is
      for (const i of [4, 1, 6, 3]) {
        const { x, y } = missed({ x: columns[i]!, y: heightOf(scale[i]!) }, i)
        await page.touchscreen.tap(x, y)
        await press(page, '#')
      }
      // a way of one step is a drag too
      for (const i of [0, 5, 2]) {
        const [x, y] = [columns[i]!, heightOf(scale[i]!)]
        await drag(finger, { x, y }, { x, y: y + ys[1]! - ys[0]! })
      }
      await goOn(page)
      expect((await answers(page))[0]!.map(nameOf).join(' ')).toBe('D4 #D4 F4 #F4 #G4 B4 #B4 C5')
    })

    test('a scale is right under its signature', async ({ page }) => {
      const notes = 'D4 E4 F4 G4 A4 B4 C5 D5'.split(' ')
      const written = notes.map((name) => parseNoteName(name.replace(/[FC]/, '#$&')))
      const question = newQuestion('scaleconstruction', 1, {
        title1: '',
        tag1: '',
        title5: { sharp: '', title: 'D大调' },
        question: onStaff([], 'D'),
        questionAnswer: { keySignature: 'D', content: [{ toneList: written, key: '' }] },
      })
      await ask(page, [question])
      const finger = await page.context().newCDPSession(page)
      const ys = await heights(page)
      const heads = page.locator('.mark text')
      for (const [i, name] of notes.entries()) {
        const { x, width, y, height } = (await heads.nth(i).boundingBox())!
        const column = x + width / 2
        await page.touchscreen.tap(column, y + height / 2)
        await drag(finger, { x: column, y: y + height / 2 }, { x: column, y: ys[PLACES.indexOf(name)]! })
      }
      await press(page, '使用调号')
      await press(page, 'D b')
      await press(page, '确认')
      await press(page, '查看答案')
      await expect(page.getByText('你答对了')).toBeVisible()
    })
  })

test.describe('on a phone lying down', () => {
  test.use({ viewport: { width: 844, height: 390 } })

  test('stave and keys are there at once', async ({ page }) => {
    const asked = { title1: '', tag1: '', title2: '大三', question: onStaff([]), questionAnswer: { content: [] } }
    const types = ['noteconstruction', 'scaleconstruction', 'SingalChordConstruction'] as const
    await ask(
      page,
      types.map((type) => newQuestion(type, 1, asked)),
    )
    for (const _ of types) {
      for (const part of ['#secondSvgId', '[aria-label=降低]'])
        await expect(page.locator(part)).toBeInViewport({ ratio: 1 })
      await goOn(page)
    }
  })
})
