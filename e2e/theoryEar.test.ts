import type { Page } from '@playwright/test'
import { newQuestion } from '../src/webviews/musicTheory/exercises/bank/question'
import type { PaperInfo, ToneNote } from '../src/webviews/musicTheory/shared/records'
import { expect, test } from './app'

const APP = '/hybrid/html/pages/musicTheory/index.html'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

/** Writes down when sounds begin, by the audio clock. */
const listen = (page: Page) =>
  page.addInitScript(() => {
    const begins: number[] = []
    const { start } = AudioBufferSourceNode.prototype
    AudioBufferSourceNode.prototype.start = function (at = 0, ...more) {
      begins.push(Math.max(at, this.context.currentTime))
      start.call(this, at, ...more)
    }
    Object.assign(window, { begins })
  })
/** In seconds from the first one. */
const begins = async (page: Page) => {
  const times = await page.evaluate(() => (window as unknown as { begins: number[] }).begins)
  return times.map((time) => Number((time - times[0]!).toFixed(1)))
}

test('notes begin when they should', async ({ page }) => {
  await listen(page)
  const toneList = ['4', '8', '8r', '2'].map((duration): ToneNote => ({ tone: 'C', pitch: 4, sharp: '', duration }))
  const question = newQuestion('listenintervaIdentify', 1, {
    title1: '',
    tag1: '',
    questionAnswer: { content: '减五' },
    question: { initQuestion: { TimeSignature: '', Clef: 'treble', toneList } },
  })
  const paper: PaperInfo = { questionList: [question], papertype: 'train', title1: '', title2: '' }
  await page.addInitScript((text) => {
    localStorage.setItem('theory.question', text)
    localStorage.setItem('theory.questionState', '1')
  }, JSON.stringify(paper))
  await page.goto(`${APP}#/train/apaperList?type=reAnswer`)
  await press(page, '点击重播')
  await expect.poll(() => begins(page)).toEqual([0, 1, 2])

  await press(page, '增四减五')
  await press(page, '查看答案')
  await expect(page.getByText('你答对了')).toBeVisible()
})

for (const [width, height] of [
  [390, 844],
  [820, 1180],
] as const)
  test.describe(`${width} × ${height}`, () => {
    test.use({ viewport: { width, height } })

    test('two intervals are heard one after the other, told apart, and gone on with later', async ({ page }) => {
      await listen(page)
      await page.goto(`${APP}#/train/listenTrain?type=compareintervaIdentify`)
      await page.getByRole('button', { name: '大三度' }).first().tap()
      await press(page, '连续播放')
      await expect.poll(() => begins(page), { timeout: 15_000 }).toEqual([0, 3, 7.5, 10.5])

      await press(page, 'A')
      const names = page.locator('#app').getByRole('status')
      await expect(names).toHaveText([/^[大小]三度音程$/, /^[大小]三度音程$/])
      const chosen = page.locator('.answer-key[aria-pressed=true]')
      const isRight = (await names.first().textContent()) === '大三度音程'
      await expect(chosen).toHaveClass(isRight ? /right/ : /wrong/)
      await press(page, '连续播放')
      await press(page, '下一题')
      await expect(page.getByText('2/15')).toBeVisible()

      // whoever leaves hears nothing more
      const heard = (await begins(page)).length
      await page.waitForTimeout(8000)
      expect(await begins(page)).toHaveLength(heard)

      await page.goto('about:blank')
      await page.goto(`${APP}#/train`)
      await press(page, '继续答题')
      await press(page, '上一题')
      await expect(chosen).toHaveText('A')
      await press(page, '交卷')
      await expect(page.getByRole('button', { name: '第1题，已答' })).toBeVisible()
    })
  })

test('who comes by the messenger gets one account, and is led on inside the app only', async ({ page, world }) => {
  const signIn = (place: string) => page.goto(`${APP}?scene=test#/login?preRoute=${encodeURIComponent(place)}`)
  await signIn('/yuelijichu')
  await press(page, '新朋友')
  await expect(page).toHaveURL(/#\/yuelijichu$/)
  await page.goto('about:blank')
  await signIn('https://example.com/train')
  await expect(page).toHaveURL(/index\.html\?scene=test#\/train$/)
  const account = await page.evaluate(() => JSON.parse(localStorage.getItem('theory.AI_YUELI_Vexa')!))
  const { unionId, appTag } = account
  expect(await world.find('userApplication', { where: { unionId, appTag } })).toHaveLength(1)
})
