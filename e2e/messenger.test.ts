import { expect, type Page, test } from '@playwright/test'
import { goBack } from './app'

async function open(page: Page) {
  await page.goto('/')
  await page.waitForFunction(() => window.phoneHost)
}
const outside = (page: Page) => page.frameLocator('#outside')
const press = (page: Page, name: string) => outside(page).getByRole('button', { name }).click()

test('signing in answers the person that was chosen', async ({ page }) => {
  await open(page)
  const user = page.evaluate(async () => {
    const { messenger } = window.phoneHost!.connect(window).phone
    const before = await messenger.userInfo().catch((error) => error.code)
    await messenger.signIn()
    return { before, ...(await messenger.userInfo()) }
  })
  // only the messenger itself is believed
  await outside(page).getByText('你是谁？').waitFor()
  await page.evaluate(() => window.postMessage({ ok: true, user: { nickName: 'somebody' } }))
  await press(page, '小雨')
  expect(await user).toMatchObject({ before: 'refused', nickName: '小雨', unionId: 'union-yu-0002' })
  expect((await user).avatarUrl).toMatch(/^http.*yu\.svg$/)
  await expect(page.locator('#outside')).toHaveCount(0)
})

test('pictures go to a chat, a page to the timeline, and coming back without sending is a cancellation', async ({
  page,
}) => {
  await open(page)
  const chat = page.evaluate(async () => {
    const { files, messenger } = window.phoneHost!.connect(window).phone
    const picture = await (await fetch('/static/musician/Violin.png')).blob()
    const pictures = [await files.temporary('poster.png', picture), '/static/musician/Flute.png']
    await messenger.share({ type: 'image', pictures }, 'WXSceneSession')
    return 'sent'
  })
  await outside(page).getByText('发送给朋友').waitFor()
  const shown = outside(page).locator('.pictures img')
  await expect(shown).toHaveCount(2)
  for (const picture of await shown.all())
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  await press(page, '发送')
  expect(await chat).toBe('sent')

  const share = () =>
    page.evaluate(async () => {
      const what = {
        type: 'web' as const,
        href: 'https://example.com/a?b=1',
        title: '<b>打卡</b>',
        summary: '第 12 天',
        imageUrl: '',
      }
      const { messenger } = window.phoneHost!.connect(window).phone
      return messenger.share(what, 'WXSceneTimeline').then(
        () => 'sent',
        (error) => error.code,
      )
    })
  const first = share()
  await outside(page).getByText('分享到朋友圈').waitFor()
  await expect(outside(page).getByText('<b>打卡</b>')).toBeVisible()
  await press(page, '取消')
  expect(await first).toBe('cancelled')

  const second = share()
  await outside(page).getByText('分享到朋友圈').waitFor()
  await goBack(page)
  expect(await second).toBe('cancelled')
  await expect(page.locator('#outside')).toHaveCount(0)
})

test('paying shows the sum, and a payment that fails is never taken for one', async ({ page }) => {
  const notices: unknown[] = []
  let settles = true
  await page.route('**/wxPayCB/order?*', (route) =>
    route.fulfill({ json: { code: '0000', paymemo: '小提琴课 10 次', fee: 82700 } }),
  )
  await page.route('**/wxPayCB/notify', (route) => {
    notices.push(route.request().postDataJSON())
    return route.fulfill({ json: { code: settles ? '0000' : '0001' } })
  })
  await open(page)
  const pay = () =>
    page.evaluate(() =>
      window
        .phoneHost!.connect(window)
        .phone.messenger.pay('wxpay', { prepayid: 'wx-1', sign: 'x' })
        .then(
          () => 'paid',
          (error) => error.code,
        ),
    )
  const paid = pay()
  await outside(page).getByText('¥827.00').waitFor()
  await press(page, '支付')
  expect(await paid).toBe('paid')

  settles = false
  const failed = pay()
  await press(page, '支付')
  await outside(page).getByText('支付没有成功').waitFor()
  await press(page, '返回')
  expect(await failed).toBe('cancelled')

  const refused = pay()
  await press(page, '取消')
  expect(await refused).toBe('cancelled')
  expect(notices).toEqual([true, true, false].map((paid) => ({ prepayid: 'wx-1', paid })))
})

test('a phone without the messenger offers none of it', async ({ page }) => {
  await open(page)
  const answers = await page.evaluate(async () => {
    window.bench!.set({ messenger: 'off' })
    const { messenger } = window.phoneHost!.connect(window).phone
    const signIn = await messenger.signIn().catch((error) => error.code)
    return [await messenger.services(), await messenger.payProviders(), signIn]
  })
  expect(answers).toEqual([[], [], 'missing'])
})

test.describe('for people who come through a proxy', () => {
  test.use({ extraHTTPHeaders: { 'x-forwarded-for': '192.0.2.7' } })

  test('nobody chooses who they are, or that something was sent or paid', async ({ page }) => {
    await open(page)
    const tasks = {
      signIn: '请用手机号登录',
      share: '可以复制下面的地址',
      pay: '没有付款',
    }
    for (const [task, text] of Object.entries(tasks)) {
      const answer = page.evaluate((task) => {
        const { messenger } = window.phoneHost!.connect(window).phone
        const card = { type: 'web', href: 'https://example.com/', title: '', summary: '', imageUrl: '' } as const
        const calls = {
          signIn: () => messenger.signIn(),
          share: () => messenger.share(card, 'WXSceneSession'),
          pay: () => messenger.pay('wxpay', { prepayid: 'wx-1' }),
        }
        return calls[task as keyof typeof calls]().catch((error) => error.code)
      }, task)
      await expect(outside(page).getByText(text)).toBeVisible()
      await expect(outside(page).getByRole('button')).toHaveText(['返回'])
      await press(page, '返回')
      expect(await answer).toBe('cancelled')
    }
  })
})
