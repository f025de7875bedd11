/*
 * Opens the phone's dialogs over the calendar page and checks both their answers and what stays
 * usable beneath them. `withDialogs` runs a call given as source text and keeps its promise in a
 * global of the page, so a test can click or go back while the question is still open, and collect
 * the result with `answer`. There is one such global: the next `withDialogs` replaces it, so an
 * answer has to be read before another is asked for.
 */
import { expect, test, type Page } from '@playwright/test'
import { goBack } from './app'

const CALENDAR = 'pages/music/calender/calender'

test.use({ contextOptions: { reducedMotion: 'reduce' } })
test.beforeEach(async ({ page }) => {
  await page.goto(`/#/${CALENDAR}`)
  await expect(page.getByRole('heading', { name: '训练日历' })).toBeVisible()
})

/** Runs in the app with its dialogs; what `run` answers with can be awaited later, under `answer`. */
const withDialogs = (page: Page, run: string) =>
  page.evaluate(`{
    const { dialogs } = phoneHost.connect(window).phone
    answer = Promise.resolve(${run})
    undefined
  }`)
/**
 * Playwright awaits a promise that the expression yields, so this returns once the dialog is
 * settled. For the same reason the block in `withDialogs` ends on `undefined`; its last value
 * would otherwise be the promise, and the call would hang until somebody answered.
 */
const answer = (page: Page) => page.evaluate('answer')

test('a question can be answered, also while the page is covered by a loading sign', async ({ page }) => {
  await withDialogs(page, `dialogs.showLoading('加载中', { mask: true })`)
  await expect(page.getByText('加载中')).toBeVisible()
  // The loading sign and its mask are still up, so the question has to lie above them to be
  // clicked.
  await withDialogs(page, `dialogs.modal({ title: '提示', content: '删除后不能恢复\\n确定吗', confirmText: '删除' })`)
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  expect(await answer(page)).toBe('confirm')
  await withDialogs(page, `dialogs.actionSheet(['拍照', '从相册选择'], '头像')`)
  await page.getByRole('button', { name: '从相册选择' }).click()
  // The answer is the position in the list, counted from zero: the second entry gives 1.
  expect(await answer(page)).toBe(1)
})

test('the back key dismisses the question and leaves the page', async ({ page }) => {
  await withDialogs(page, `dialogs.modal({ content: '继续练习？' })`)
  await expect(page.getByText('继续练习？')).toBeVisible()
  await goBack(page)
  expect(await answer(page)).toBe('dismissed')
  await expect(page.getByText('继续练习？')).toBeHidden()
  await expect(page.getByRole('heading', { name: '训练日历' })).toBeVisible()
})

test('a dialog that a tab page draws itself has the back key, which leaves the app there otherwise', async ({
  page,
}) => {
  await page.evaluate(() => window.phoneHost!.connect(window).phone.pages.switchTab('/pages/my/my'))
  // The promise settles only through the handler, so a back key that goes elsewhere leaves
  // `answer` waiting until the test times out.
  await withDialogs(page, `new Promise((pressed) => dialogs.takeBack(() => pressed('heard')))`)
  await goBack(page)
  expect(await answer(page)).toBe('heard')
})

test('a mask lets no tap through until its toast is gone', async ({ page }) => {
  const button = page.getByRole('button', { name: '上个月' })
  await withDialogs(page, `dialogs.toast('保存中', { mask: true, ms: 60_000 })`)
  await expect(page.getByText('保存中')).toBeVisible()
  // A trial click checks that the button could be hit without pressing it, so the month stays as
  // it was.
  await expect(button.click({ trial: true, timeout: 500 })).rejects.toThrow('intercepts pointer events')
  // The first toast would last a minute. The second one replaces it and takes the mask away.
  await withDialogs(page, `dialogs.toast('已保存', { icon: 'success' })`)
  await button.click()
})

test('who waits on a line that hangs can go back, unless something is being saved', async ({ page }) => {
  const back = page.getByRole('button', { name: '返回' })
  await withDialogs(page, `dialogs.showLoading('加载中', { mask: true })`)
  // Holding the back key stands for saving: the tap that follows must change nothing.
  await withDialogs(page, `dialogs.takeBack(() => {})`)
  await back.click()
  await expect(page.getByRole('heading', { name: '训练日历' })).toBeVisible()
  // `answer` now holds what `takeBack` gave, a function that returns the key. Only after it is
  // called does the next tap leave the page and end the loading sign.
  await page.evaluate('answer.then((giveBack) => giveBack())')
  await back.click()
  await expect(page.getByRole('heading', { name: '发现页面' })).toBeVisible()
  await expect(page.getByText('加载中')).toBeHidden()
  await page.getByRole('button', { name: '我', exact: true }).click()
  await expect(page.getByRole('heading', { name: '我', exact: true })).toBeVisible()
})

test('a toast is in nobody’s way, however long it is', async ({ page }) => {
  await withDialogs(page, `dialogs.toast('请先选择乐器，'.repeat(9), { ms: 60_000 })`)
  const text = page.getByText(/^(请先选择乐器，)+$/)
  await expect(text).toBeVisible()
  // The lower edge has to stay above a fifth of the screen, 844 / 5 = 168.8 px, even with 63
  // characters of text.
  const { y, height } = (await text.boundingBox())!
  // only the title and what stands right below it
  expect(y + height).toBeLessThan(844 / 5)
  // The toast is set to last a minute, so these clicks happen while it is still up.
  await page.getByRole('button', { name: '上个月' }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('heading', { name: '发现页面' })).toBeVisible()
})
