import type { FrameLocator, Page } from '@playwright/test'
import type { NoteNameAnswer, PaperInfo } from '../src/webviews/musicTheory/shared/records'
import { ROUTES } from '../src/webviews/musicTheory/routes'
import { expect, test } from './app'
import { cutLine } from './theoryLine'

const APP = '/hybrid/html/pages/musicTheory/index.html'
const STUDENT = { phone: '13800000001' }

/** What the theory app keeps in the browser, for one learner or for all. */
const keptIn = (page: Page, key: string) =>
  page.evaluate((key) => {
    const name = Object.keys(localStorage).find((name) => name.split(/[ -]/)[0] === `theory.${key}`)
    return localStorage.getItem(name!)!
  }, key)
/** The app says who is learning as soon as it knows it itself. */
const learnerIn = async (page: Page) => {
  await expect.poll(() => keptIn(page, 'USER_UNIONID')).toBeTruthy()
  return keptIn(page, 'USER_UNIONID')
}
/** The paper in work. */
const paperOf = async (page: Page) => JSON.parse(await keptIn(page, 'question')) as PaperInfo

function theoryIn(page: Page, screen: Page | FrameLocator) {
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click()
  const heads = screen.getByRole('button', { name: /^第\d+题/ })
  return {
    press,
    line: screen.locator('.paper-line'),
    chosen: screen.locator('.answer-key[aria-pressed=true]'),
    dialog: page.getByRole('dialog'),
    tile: screen.getByRole('button', { name: /^音符/ }).first(),
    async handIn() {
      await press('交卷')
      await heads.first().waitFor()
      await press('交卷')
      await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
    },
    openPaper: () => screen.getByRole('button', { name: /^音符/ }).first().click(),
    async answerRight(index: number) {
      await screen.locator('.staff-area svg').waitFor()
      const { questionList } = await paperOf(page)
      const { keyName, group, accidental } = questionList[index - 1]!.questionAnswer.content as NoteNameAnswer
      await press(keyName)
      if (group) await press(group)
      if (accidental) await press(accidental === '#' ? '♯' : '♭')
    },
  }
}

test('a pupil leaves a paper in the middle, comes back to it, hands it in and sees how it went', async ({
  page,
  world,
}) => {
  const open = async () => {
    await page.goto(`/?user=${STUDENT.phone}#/pages/musicTrain/musicTrain`)
    return theoryIn(page, page.frameLocator('iframe'))
  }
  const back = () => page.evaluate(() => window.bench!.back())
  const theory = await open()
  await expect(theory.tile).toContainText('0/0')
  await theory.openPaper()
  await theory.answerRight(1)
  await theory.press('下一题')
  await theory.press('C')
  await theory.press('下一题')
  await expect(theory.line).toContainText('3/15')

  // the phone's back key leads through the theory app
  await back()
  await theory.dialog.getByRole('button', { name: '继续答题' }).click()
  await expect(theory.line).toContainText('3/15')
  await page.goto('about:blank')
  await open()
  await theory.dialog.getByRole('button', { name: '继续答题' }).click()
  await expect(theory.line).toContainText('3/15')
  await theory.press('上一题')
  await expect(theory.chosen).toHaveText('C')

  await theory.press('交卷')
  await page.frameLocator('iframe').getByRole('button', { name: '第4题，未答' }).click()
  await expect(theory.line).toContainText('4/15')
  const unionId = await learnerIn(page)
  await theory.handIn()
  const report = page.frameLocator('iframe').getByRole('main')
  await expect(report).toContainText('共 15 题,答对 1 题,正确 6% ,总分数 1 分')
  await expect(report.getByRole('button', { name: '第2题，错' })).toBeVisible()

  const [row] = await world.find('yueliRecord', { where: { unionId }, order: '-createdAt', limit: 1 })
  expect((JSON.parse(row!.questionList) as PaperInfo).paperQuery).toEqual({ type: 'reAnswer' })

  await back()
  await expect(theory.tile).toContainText('1/2')
  // and at its first screen out of it
  await expect(theory.dialog).toBeHidden()
  await back()
  await expect(page.locator('iframe')).toHaveCount(0)
})

test('a paper handed in without a line arrives when the app is opened again, not the theory app', async ({ world }) => {
  const pupil = await world.newPerson('小同')
  const { page } = await world.as(pupil, 'pages/musicTrain/musicTrain')
  const theory = theoryIn(page, page.frameLocator('iframe'))
  await theory.openPaper()
  await theory.press('C')
  const unionId = await learnerIn(page)
  await cutLine(page)
  await theory.handIn()
  await expect(page.getByText('已交卷，成绩稍后会自动上传')).toBeVisible()
  await page.close()

  const papers = () => world.find('yueliRecord', { where: { unionId } })
  expect(await papers()).toEqual([])
  const again = await page.context().newPage()
  await page.context().setOffline(false)
  await again.goto(`/?user=${pupil.phone}#/pages/my/my`)
  await expect.poll(papers).toHaveLength(1)
})

test('a page of the app opens one screen, and leaves when that has nothing behind it', async ({ page }) => {
  await page.goto(
    `/?user=${STUDENT.phone}&phone=route#/pages/musicTrain/musicTheory?name=apaperList&type=pitchIdentify`,
  )
  const theory = theoryIn(page, page.frameLocator('iframe'))
  await theory.press('查看答案')
  await expect(page.frameLocator('iframe').getByText('未答题')).toBeVisible()
  await theory.press('答题卡')
  await expect(theory.line).toBeHidden()
  await page.evaluate(() => window.bench!.back())
  await expect(theory.line).toContainText('1/15')
  await page.evaluate(() => window.bench!.back())
  await expect(page.locator('iframe')).toHaveCount(0)
})

test('a link opens a question alone in a browser, with little to load', async ({ page }) => {
  let bytes = 0
  page.on('response', (response) => {
    if (response.url().endsWith('.js')) bytes += Number(response.headers()['content-length'])
  })
  await page.goto(`${APP}#/train/apaperList?type=pitchIdentify`)
  const theory = theoryIn(page, page)
  await page.locator('.staff-area svg').waitFor()
  expect(bytes).toBeGreaterThan(100_000)
  expect(bytes).toBeLessThan(180_000)

  await theory.answerRight(1)
  await page.reload()
  await expect(theory.chosen).not.toHaveCount(0)
  await theory.handIn()
  await expect(page.getByRole('main')).toContainText('答对 1 题')
  // handed in: the same link begins a new paper
  await page.goto('about:blank')
  await page.goto(`${APP}#/train/apaperList?type=pitchIdentify`)
  await expect(theory.line).toContainText('1/15')
  await expect(theory.chosen).toHaveCount(0)
  await theory.press('返回')
  await theory.dialog.getByRole('button', { name: '不答了' }).click()
  await expect(theory.tile).toContainText('1/1')
})

test('the app opens though the font of the staves never comes', async ({ page }) => {
  await page.route('**/leland*', () => {})
  await page.goto(APP, { waitUntil: 'commit' })
  await expect(theoryIn(page, page).tile).toBeVisible()
})

test('every address shows its screen; shared ones lead there', async ({ page }) => {
  const errors: Error[] = []
  page.on('pageerror', (error) => errors.push(error))
  // these are called by what they show
  const named = ['leessContainer', 'examAnalysisType']
  await page.goto(APP)
  await theoryIn(page, page).tile.waitFor()
  for (const [name, path, title] of ROUTES) {
    // it shows nothing, and leaves for the messenger
    if (name === 'login') continue
    await page.goto(`${APP}#${path.toUpperCase()}`)
    await expect(page.getByRole('heading', { name: 'RAdu' })).toBeVisible()
    if (title && !named.includes(name)) await expect(page).toHaveTitle(title)
  }
  await page.goto('/lumetra/dayTrain/dayPaperList?shareId=a%26b')
  await expect(page).toHaveURL(/#\/dayTrain\/dayPaperList\?shareId=a%26b$/)
  await page.goto('/musicTheory/trainMenu')
  await expect(theoryIn(page, page).tile).toBeVisible()
  expect(errors).toEqual([])
})
