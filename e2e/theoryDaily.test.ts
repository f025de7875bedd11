import type { Page } from '@playwright/test'
import type { NoteNameAnswer, PaperInfo, Sides } from '../src/webviews/musicTheory/shared/records'
import { expect, test } from './app'
import { cutLine } from './theoryLine'

const MENU = '/hybrid/html/pages/musicTheory/index.html#/createtrain'

declare global {
  interface Window {
    /** How loud it is just now. */
    heard?: () => number
  }
}

/** Listens in on what the page sends to the loudspeaker. */
const listen = (page: Page) =>
  page.addInitScript(() => {
    const connect = AudioNode.prototype.connect as (this: AudioNode, ...to: unknown[]) => AudioNode
    AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
      if (to[0] instanceof AudioDestinationNode) {
        const ear = connect.call(this, this.context.createAnalyser()) as AnalyserNode
        const wave = new Float32Array(ear.fftSize)
        window.heard = () => (ear.getFloatTimeDomainData(wave), Math.max(...wave))
      }
      return connect.apply(this, to)
    } as typeof AudioNode.prototype.connect
  })

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()

/** 出题 and then 二维码; answers the link for the students. */
async function publish(page: Page) {
  await press(page, '出题')
  const calendar = page.getByRole('dialog', { name: '选择日期' })
  const made = page.getByText('问卷已生成,点击二维码查看二维码与连接')
  await expect(calendar.or(made)).toBeVisible()
  if (await calendar.isVisible()) {
    await calendar.getByRole('gridcell').filter({ hasText: /^15/ }).click()
    await press(page, '出题')
  }
  await made.waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '二维码' }).click()
  return page.getByRole('button', { name: /shareId=/ }).innerText()
}

test('a question of the day goes from the teacher to a student, who answers it, and the next one', async ({
  page,
  world,
  browser,
}) => {
  const rows = () => world.find('dayTrainAnswerList', { where: { unionId: 'open-an-0008' } })
  // of an earlier try
  for (const { objectId } of await rows()) await world.remove('dayTrainAnswerList', objectId)
  await page.goto(MENU)
  await press(page, '音符 0/0')
  await press(page, '下一题')
  // what she tries herself stays with her
  await press(page, 'C')
  await press(page, '查看答案')
  await expect(page.getByRole('link', { name: '全音、半音和临时记号' })).toBeVisible()
  await expect(page.locator('#app').getByRole('status')).toBeHidden()
  await press(page, '返回')
  const link = await publish(page)
  // what she chooses from is no paper in work
  expect(await page.evaluate(() => localStorage.getItem('theory.question'))).toBeNull()
  const paperOf = async (link: string) => {
    const { shareData, questionDate } = await world.get('shareData', new URL(link).searchParams.get('shareId')!)
    const paper = JSON.parse(shareData) as PaperInfo
    return { paper, question: paper.questionList[0]!, questionDate }
  }
  const { paper, question, questionDate } = await paperOf(link)
  expect([paper.questionList.length, question.answer.content]).toEqual([1, []])
  expect(questionDate).toMatch(/^\d+\/15$/)

  // out of the messenger, where he is signed in, in a browser that knows nothing of the app
  const context = await browser.newContext()
  const student = await context.newPage()
  await listen(student)
  let bytes = 0
  student.on('response', (response) => {
    if (response.url().endsWith('.js')) bytes += Number(response.headers()['content-length'])
  })
  await student.goto(`/webLogin/getWechatUserInfo?go=${encodeURIComponent(link)}`)
  await press(student, '小安')
  await expect(student).toHaveTitle('RAdu专项训练.每日一题')
  await expect(student.locator('.paper-line')).toContainText('1/1')
  await student.locator('.staff-area svg').waitFor()
  expect(bytes).toBeLessThan(180_000)
  await expect(student.locator('.answer-key[aria-pressed=true]')).toHaveCount(0)
  const { keyName, group, accidental } = question.questionAnswer.content as NoteNameAnswer
  for (const key of [keyName, group, accidental.replace('#', '♯').replace('b', '♭')])
    if (key) await student.getByRole('button', { name: key, exact: true }).click()
  await press(student, '提交答案')
  await expect(student.getByText('你答对了')).toBeVisible()
  // what was answered is still there after a look into the lesson
  await student.getByRole('link', { name: '五线谱介绍，谱号' }).click()
  await expect(student.locator('footer')).toContainText('1/')
  await student.goBack()
  await expect(student.getByText('你答对了')).toBeVisible()
  await student.goBack()
  await expect(student.getByRole('button', { name: keyName, exact: true })).toHaveAttribute('aria-pressed', 'true')
  await expect.poll(rows).toMatchObject([{ questionAnswer: true, shareDataId: expect.stringMatching(/./) }])

  // the next day there is something to be heard
  await page.goto('about:blank')
  await page.goto(MENU)
  await press(page, '节奏 0/0')
  await student.goto(await publish(page))
  await student.locator('.hear-again').click()
  await expect.poll(() => student.evaluate(() => window.heard?.())).toBeGreaterThan(0.01)
  await press(student, '提交答案')
  await expect(student.getByText('错误', { exact: true })).toBeVisible()
  await expect.poll(rows).toMatchObject([{ questionAnswer: false }])
  await student.getByRole('main').getByRole('button', { name: '返回' }).click()
  await expect(student.getByRole('button', { name: '提交答案' })).toBeVisible()
  await context.close()
})

test('an answer without a line arrives when the next link is opened', async ({ page, context, world }) => {
  const link = '/lumetra/dayTrain/dayPaperList?shareId=daily00001'
  await page.goto(`/webLogin/getWechatUserInfo?go=${encodeURIComponent(link)}`)
  await press(page, '小雨')
  await page.locator('.staff-area svg').first().waitFor()
  await cutLine(page, ['ShowAnswer'])
  await press(page, '提交答案')
  await expect(page.getByText('已提交，答案稍后会自动上传')).toBeVisible()
  await expect(page.getByText('未答题')).toBeVisible()
  await page.close()
  await context.setOffline(false)

  await (await context.newPage()).goto(link)
  const answers = () => world.find('dayTrainAnswerList', { where: { unionId: 'open-yu-0002' } })
  await expect.poll(answers).toMatchObject([{ questionAnswer: true, shareDataId: 'daily00001' }])
})

test('a question of the day shows though the messenger does not say who is there', async ({ page }) => {
  await page.route('**/webLogin/getCookie*', () => {})
  await page.goto('/lumetra/dayTrain/dayPaperList?shareId=daily00001')
  await page.locator('.staff-area svg').first().waitFor()
  await press(page, '提交答案')
  await expect(page.getByText('未答题')).toBeVisible()
})

test('two sounds of the day are told apart, without being in the app', async ({ page, browser, world }) => {
  await page.goto(MENU)
  await page.getByRole('button', { name: /^音程/ }).last().click()
  await press(page, '大三度')
  await page.locator('.answer-key', { hasText: 'A' }).click()
  await page.route('**/shareData*', (route) => route.abort())
  await press(page, '出题')
  await expect(page.getByText('出题失败，请重试')).toBeVisible()
  await page.unroute('**/shareData*')
  const link = await publish(page)
  const { shareData } = await world.get('shareData', new URL(link).searchParams.get('shareId')!)
  const { questionList, ...names } = JSON.parse(shareData) as PaperInfo
  const [question] = questionList
  expect(names).toMatchObject({ currentTypeName: '大三', compareTypeName: '小三' })
  expect(Object.keys((question!.question.initQuestion as Sides).toneList[0])).toEqual(['A', 'B'])

  const context = await browser.newContext()
  const student = await context.newPage()
  await student.goto(link)
  const right = String(question!.questionAnswer.content)
  const wrong = right === 'A' ? 'B' : 'A'
  const side = (name: string) => student.locator('.answer-key', { hasText: name })
  await expect(side(wrong)).toHaveAttribute('aria-pressed', 'false')
  await side(wrong).click()
  await expect(side(wrong)).toHaveClass(/wrong/)
  await expect(student.getByText('大三度音程', { exact: true })).toBeVisible()
  await side(right).click()
  await expect(side(right)).toHaveClass(/right/)
  await expect(side(wrong)).not.toHaveClass(/wrong/)
  await context.close()
})

test('a question that cannot be read says so', async ({ page }) => {
  await page.goto('/lumetra/dayTrain/dayPaperList?shareId=nothing')
  await expect(page.getByRole('alert')).toContainText('题目没有打开')
  await expect(page.getByRole('button', { name: '重新加载' })).toBeVisible()
})
