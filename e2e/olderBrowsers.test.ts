import { chromium } from '@playwright/test'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, front, test } from './app'
import { soundOf } from './take'

/** Four clicks and the first two bars of the scale. */
const FIRST_NOTE = 5.05
const CLICKS = [4, 3, 2, 1].map((beats) => FIRST_NOTE - beats)
const SCALE = [60, 62, 64, 65, 67, 69, 71, 72].map((pitch, i) => ({ pitch, start: FIRST_NOTE + i, length: 0.95 }))

/** The oldest that the app promises to run in, and one of those that have `move` for files and refuse it. */
for (const version of ['109', '123'])
  test(`a first lesson in Chromium ${version}`, async ({ world, baseURL }, { project }) => {
    const executablePath = join(import.meta.dirname, `../node_modules/.cache/chromium-${version}`)
    test.skip(!existsSync(executablePath), 'needs the browsers that tools/setup.js fetches')
    const person = await world.newPerson('果果')
    const { launchOptions, contextOptions, ...options } = project.use
    const browser = await chromium.launch({ ...launchOptions, executablePath })
    const page = await browser.newPage({ ...contextOptions, ...options, baseURL })
    await page.route('**/take.wav', (route) =>
      route.fulfill({ contentType: 'audio/wav', body: soundOf(SCALE, CLICKS) }),
    )
    const press = (name: string) => front(page).getByRole('button', { name, exact: true }).click()
    const choose = (name: string) => front(page).getByRole('radio', { name, exact: true }).click()
    const answer = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

    await page.goto('/?microphone=/take.wav&device=iphone#/pages/login/login')
    await front(page)
      .getByText('我已阅读')
      .click({ position: { x: 8, y: 8 } })
    await front(page).getByRole('tab', { name: '密码登录' }).click()
    await front(page).getByPlaceholder('请输入手机号', { exact: true }).fill(person.phone)
    await front(page).getByPlaceholder('请输入密码').fill('123456')
    await press('登录')
    await front(page, 'pages/find/find').waitFor()

    await page.evaluate(() => window.phoneHost!.connect(window).phone.pages.switchTab('pages/music/train/train'))
    await choose('长笛')
    await press('确定')
    await answer('取消')
    await press('请选择考级级别 去选择')
    await press('确定')
    await choose('一级')
    await answer('确定')
    await expect(front(page).getByRole('radio', { name: '一级' })).toBeChecked()
    await press('确定')
    await front(page).getByRole('button', { name: 'C大调音阶' }).click()

    const view = page.frameLocator('#MUSIC_WEBVIEW')
    const tap = (name: string) => view.getByRole('button', { name, exact: true }).click()
    await view.getByText('请选择练习起始小节').waitFor()
    // as the score page is held
    await page.setViewportSize({ width: 844, height: 390 })
    const canvas = view.locator('#score-canvas')
    const width = await canvas.evaluate(({ clientWidth }) => clientWidth)
    for (const share of [0.1, 0.4]) await canvas.click({ position: { x: share * width, y: 40 } })
    for (const name of ['确定', '评测', '开始']) await tap(name)
    await expect(view.getByRole('dialog')).toContainText(/90\s*\/\s*90分/, { timeout: 40_000 })
    await browser.close()
  })
