import { expect, test, type Page } from '@playwright/test'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { front, goBack } from './app'
import { ROUTES, TABS } from '../src/app/routes'
import { APP_NAME } from '../src/data/config'

/** Browsers allow 200 changes of the address in 10 s. */
const AT_ONCE = 32
const CALENDAR = 'pages/music/calender/calender'
const open = (page: Page, route: string) =>
  page.evaluate((to) => window.phoneHost!.connect(window).phone.pages.open(to), `/${route}`)

/** A page may say its title itself, once it knows it. */
function namesItself(route: string) {
  const folder = dirname(`src/${route}`)
  if (!existsSync(`src/${route}.vue`)) return false
  const texts = readdirSync(folder).filter((file) => /\.(vue|ts)$/.test(file) && !file.includes('.test.'))
  return texts.some((file) => /usePageTitle|setTitle/.test(readFileSync(join(folder, file), 'utf8')))
}

// pages turn at once
const still = { contextOptions: { reducedMotion: 'reduce' } } as const

test.describe('without motion', () => {
  test.use(still)

  for (let from = 0; from < ROUTES.length; from += AT_ONCE) {
    test(`every page opens by its address, with its title, from ${ROUTES[from]![0]}`, async ({ page }) => {
      const errors: unknown[] = []
      page.on('pageerror', (error) => errors.push(error))
      // what breaks while a page is drawn is only said there
      page.on('console', (message) => {
        if (/^\w*Error: /.test(message.text())) errors.push(message.text())
      })
      await page.goto(`/#/${TABS[4]!.route}`)
      await expect(front(page, TABS[4]!.route)).toBeVisible()

      const routes = ROUTES.slice(from, from + AT_ONCE)
      const titles = await page.evaluate(
        async (routes) => {
          const titles: (string | undefined)[] = []
          for (const route of routes) {
            location.hash = `#/${route}?from=test`
            const view = () => document.querySelector(`.phone-page:not(.below)[data-route="${route}"]`)
            while (!view()) await new Promise((later) => setTimeout(later))
            titles.push(view()!.querySelector('.phone-title h1')?.textContent)
            // nobody types the next address before the browser has its entries in order
            await new Promise((later) => setTimeout(later, 50))
          }
          return titles
        },
        routes.map(([route]) => route),
      )
      const expected = routes.map(([route, title, marks]) => {
        if (marks?.includes('H')) return undefined
        return namesItself(route) ? expect.any(String) : (title ?? APP_NAME)
      })
      expect(titles).toEqual(expected)
      expect(errors).toEqual([])
    })
  }

  test('the back button of the browser closes page after page, then leaves', async ({ page }) => {
    await page.goto('about:blank')
    await page.goto(`/#/${TABS[4]!.route}`)
    await page.getByRole('button', { name: '师生陪练', exact: true }).click()
    await expect(front(page, TABS[3]!.route)).toBeVisible()

    for (const route of [CALENDAR, 'pages/my/aboutAs', 'pages/music/daily/daily']) await open(page, route)
    await goBack(page)
    await expect(front(page, 'pages/my/aboutAs')).toBeVisible()
    await page.getByRole('button', { name: '返回' }).click()
    await expect(front(page, CALENDAR)).toBeVisible()
    await goBack(page)
    await expect(front(page, TABS[3]!.route)).toBeVisible()

    // an entry was left over, and the app has gone back to its first one by itself
    await expect.poll(() => page.evaluate(() => history.state)).toBeNull()
    await page.goBack()
    expect(page.url()).toBe('about:blank')
  })

  test('a pull at the top refreshes', async ({ page }) => {
    await page.goto('/#/pages/band/myBand/myBand')
    await expect(page.getByRole('button', { name: '重新加载' })).toBeVisible()
    let answer = () => {}
    const answered = new Promise<void>((resolve) => (answer = resolve))
    await page.route(/bandUserRelation/, async (route) => {
      await answered
      await route.continue()
    })
    const finger = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 200, y }] : [] })
    await touch('touchStart', 200)
    for (const y of [220, 260, 300, 340]) await touch('touchMove', y)
    await touch('touchEnd')
    const sign = page.getByRole('status', { name: '正在刷新' })
    await expect(sign).toBeVisible()
    answer()
    await expect(sign).toBeHidden()
  })
})

test('a page below keeps its place, and a double tap on the arrow closes one page', async ({ page }) => {
  await page.goto(`/#/${CALENDAR}`)
  const scroller = front(page, CALENDAR).locator('.phone-scroller')
  await scroller.evaluate((element) => {
    element.append(Object.assign(document.createElement('div'), { style: 'height: 3000px' }))
    element.scrollTop = 700
  })
  const arrow = page.getByRole('button', { name: '返回' })
  await open(page, 'pages/my/aboutAs')
  await open(page, 'pages/music/daily/daily')
  await arrow.dblclick()
  await expect(front(page, 'pages/my/aboutAs')).toBeVisible()
  await arrow.click()
  await expect(front(page, CALENDAR)).toBeVisible()
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(700)
})
