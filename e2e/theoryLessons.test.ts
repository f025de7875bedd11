import type { Page } from '@playwright/test'
import { lessonCatalogue } from '../src/webviews/musicTheory/shell/lessons/catalogue'
import { expect, test } from './app'

const APP = '/hybrid/html/pages/musicTheory/index.html'

/** A finger that moves to the left over the pictures. */
async function swipe(page: Page) {
  const touch = await page.context().newCDPSession(page)
  const move = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: x ? [{ x, y: 120 }] : [] })
  await move('touchStart', 330)
  for (let x = 300; x > 60; x -= 40) await move('touchMove', x)
  await move('touchEnd')
}

test('a pupil reads a lesson: pictures and texts go together, its links lead to practice and back', async ({
  page,
}) => {
  await page.goto(`${APP}#/train`)
  await page.getByRole('tab', { name: '乐理基础' }).click()
  await page.getByRole('button', { name: /^音程性质的计算/ }).click()
  await expect(page).toHaveTitle('音程性质的计算')
  const read = page.locator('article[aria-current=true]')
  const count = page.locator('footer')
  await expect(read).toContainText('都是三度')
  await expect(page.getByRole('button', { name: '上一页' })).toBeDisabled()

  await swipe(page)
  await expect(count).toHaveText('2/7')
  await expect(read).toContainText('窄口')
  // below the pictures, with the end of the text before it
  const pictures = (await page.locator('.van-swipe').boundingBox())!
  await expect.poll(async () => Math.round((await read.boundingBox())!.y - pictures.y - pictures.height)).toBe(70)

  await page.getByText('轮到你了').click()
  await expect(count).toHaveText('7/7')
  await expect(page.getByRole('button', { name: '下一页' })).toBeDisabled()
  await expect.poll(async () => Math.round((await read.boundingBox())!.y - pictures.y - pictures.height)).toBe(70)
  await page.getByText('① G–E').click()
  await expect(page.getByText('大六度', { exact: true })).toBeVisible()

  await page.getByRole('link', { name: '听听它们的差别' }).click()
  await expect(page).toHaveURL(/listenTrain\?type=compareintervaIdentify/)
  await page.getByRole('button', { name: '返回' }).click()
  await expect(read).toContainText('都是三度')
})

test('in the phone, too, the way back from an exercise leads to the slide that told of it', async ({ page }) => {
  await page.goto('/?user=13800000001#/pages/musicTrain/musicTrain')
  const theory = page.frameLocator('iframe')
  await theory.getByRole('tab', { name: '乐理基础' }).click()
  await theory.getByRole('button', { name: /^音程转位/ }).click()
  await theory.getByRole('link', { name: '去练耳朵' }).click()
  await expect(theory.getByRole('button', { name: /^纯四度/ }).first()).toBeVisible()
  await page.evaluate(() => window.bench!.back())
  await expect(theory.locator('footer')).toContainText('4/6')
  await expect(theory.locator('article[aria-current=true]')).toContainText('去练耳朵')
})

test('no word of a picture lies on another or beyond its edge', async ({ page }) => {
  for (const [c, { dList }] of lessonCatalogue.entries())
    for (const [l, { title }] of dList.entries()) {
      await page.goto(`${APP}#/train/leessContainer?id=${c + 1}&index=${l + 1}`)
      await page.reload()
      await expect(page.locator('.van-swipe-item svg').first()).toBeVisible()
      const wrong = await page.locator('.van-swipe-item').evaluateAll((slides) =>
        slides.flatMap((slide, i) => {
          const edge = slide.getBoundingClientRect()
          // signs of notation stand in a font of their own
          const words = [...slide.querySelectorAll('text, dt, dd')]
            .filter((word) => !/[\uE000-\uF8FF]/.test(word.textContent!))
            .map((word) => ({ text: word.textContent, box: word.getBoundingClientRect() }))
          return words
            .filter(
              ({ box }, k) =>
                box.left < edge.left ||
                box.right > edge.right ||
                words.some(
                  ({ box: other }, n) =>
                    n > k &&
                    Math.min(box.right, other.right) - Math.max(box.left, other.left) > 1 &&
                    Math.min(box.bottom, other.bottom) - Math.max(box.top, other.top) > box.height / 2,
                ),
            )
            .map(({ text }) => `${i + 1}: ${text}`)
        }),
      )
      expect.soft(wrong, title).toEqual([])
    }
})

test('the exam points of a level open one by one, and lead to a lesson and a paper', async ({ page }) => {
  await page.goto(`${APP}#/train`)
  await page.getByRole('tab', { name: '考点分析' }).click()
  await page.getByRole('tab', { name: '中级' }).click()
  const cards = page.locator('button.card')
  await expect(cards).toHaveCount(2)
  await page.getByRole('tab', { name: '高级' }).click()
  await expect(page.getByRole('dialog')).toContainText('尚未开放')
  await page.getByRole('dialog').getByRole('button').click()
  await page.getByRole('button', { name: '更多...' }).click()
  await expect(cards).toHaveCount(11)

  await page.getByRole('button', { name: /^和弦辨认/ }).click()
  await expect(page).toHaveTitle('和弦辨认')
  await page.getByRole('button', { name: '对照表' }).click()
  await expect.poll(() => page.getByAltText('对照表').evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(780)
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: /三和弦$/ }).click()
  await expect(page.locator('footer')).toContainText('1/7')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '开始练习' }).click()
  await expect(page.locator('.paper-line')).toContainText('1/15')

  // the same level again, its other cards away
  await page.goto(`${APP}#/train`)
  await expect(cards).toHaveCount(2)
  await expect(page.getByRole('tab', { name: '中级' })).toHaveAttribute('aria-selected', 'true')
})

test('what does not come is asked for again as soon as the line is back', async ({ page }) => {
  await page.goto(`${APP}#/train`)
  await page.getByRole('tab', { name: '乐理基础' }).click()
  await page.getByRole('button', { name: /^音程转位/ }).click()
  const read = page.locator('article[aria-current=true]')
  await read.waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await page.context().setOffline(true)
  await page.getByRole('button', { name: /^音程性质的计算/ }).click()
  await expect(page.getByRole('alert')).toContainText('网络错误请重试')
  await page.context().setOffline(false)
  await expect(read).toContainText('都是三度')

  await page.getByRole('button', { name: '返回' }).click()
  await page.route('**/examPointAnalysis*', (route) => route.abort())
  await page.getByRole('tab', { name: '考点分析' }).click()
  await expect(page.getByRole('alert')).toContainText('网络错误请重试')
  await page.unroute('**/examPointAnalysis*')
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.locator('button.card')).toHaveCount(2)
})
