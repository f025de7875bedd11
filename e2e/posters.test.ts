import { expect, goBack, test, type App } from './app'
import { readPicture, readQrCode } from './qrCode'

const FILE = '_doc/poster.png'

/** What a friend's camera reads. The poster's own units lead to the code. */
async function scan({ page }: App, units: number, [side, left, top]: [number, number, number]) {
  const { width, height, isDark } = await readPicture(page, FILE)
  const scale = width / units
  const text = readQrCode((x, y) => isDark(left * scale + x, top * scale + y), side * scale)
  return { width, height, text, page: await (await page.request.get(text)).text() }
}

test('posters are sharp on a dense phone, and their codes lead to the check-in and to the invitation', async ({
  world,
}) => {
  test.slow()
  const person = await world.newPerson('小音符')
  const app = await world.as(person)
  await app.page.setViewportSize({ width: 375, height: 812 })
  const forget = () => app.page.evaluate((file) => window.phoneHost!.connect(window).phone.files.remove(file), FILE)

  await app.page.evaluate(() => {
    const { phone } = window.phoneHost!.connect(window)
    phone.storage.set('ANSWER_ID', { id: 'answer0241', url: '', name: '小雨', qrconfig: 'activity21' })
  })
  await app.open('/pages/mirkActivity/qrCode/androidQrcode')
  const checkIn = await scan(app, 375, [75, 269.5, 462])
  expect([checkIn.width, checkIn.height]).toEqual([3 * 375, 3 * 667])
  expect(checkIn.text).toMatch(/\/tolvAppFindWeb\/activity\?id=answer0241$/)
  expect(checkIn.page).toContain('小雨的打卡')
  await forget()
  // the back key closes the sheet, not the page
  await app.press('分享到微信')
  const timeline = app.page.getByRole('button', { name: '朋友圈' })
  await expect(timeline).toBeVisible()
  await goBack(app.page)
  await expect(timeline).toBeHidden()
  await expect(app.front).toHaveAttribute('data-route', 'pages/mirkActivity/qrCode/androidQrcode')

  // the iPhone's page, with a picture of the author that is gone
  await app.page.evaluate(() => {
    const { phone } = window.phoneHost!.connect(window)
    phone.storage.set('ANSWER_ID', { id: 'answer0241', url: '/static/gone.png', name: '小雨', qrconfig: 'activity21' })
  })
  await app.open('/pages/mirkActivity/qrCode/qrcode')
  expect((await readPicture(app.page, '_doc/code.png')).width).toBeGreaterThan(1000)

  await app.open('/pages/my/recommend/recommend')
  await app.press('微信好友')
  await expect(app.page.getByText('请选择海报？')).toBeVisible()
  await app.press('海报2')
  await expect(app.front.getByRole('button', { name: '海报2' })).toHaveAttribute('aria-pressed', 'true')
  await app.press('微信好友')
  const invitation = await scan(app, 281.25, [56.4, 208.68, 310.2])
  expect(invitation.width).toBeGreaterThanOrEqual(3 * 281)
  expect(invitation.text).toMatch(new RegExp(`/campWebRoute/inviteGift\\?formUserId=${person.objectId}$`))
  expect(invitation.page).toContain('小音符送你一节试听课')
  await expect(app.page.frameLocator('#outside').locator('img').first()).toBeVisible()
  await app.page.frameLocator('#outside').getByRole('button', { name: '取消' }).click()
  await forget()

  await app.press('海报1')
  await app.press('我要制作')
  const chooser = app.page.waitForEvent('filechooser')
  await app.answer('确定')
  await (await chooser).setFiles('public/static/musician/Violinbg.png')
  await app.press('样式3')
  const { x, y, width, height } = (await app.front.getByRole('button', { name: '生成海报' }).boundingBox())!
  const tapThere = () => app.page.mouse.click(x + width / 2, y + height / 2)
  await tapThere()
  await expect(app.front.getByRole('img', { name: '海报' })).toBeVisible()
  // somebody slow taps twice, and by now the ways to share lie there
  await tapThere()
  expect((await scan(app, 285, [45, 217.5, 322.5])).text).toBe(invitation.text)
  await app.page.waitForTimeout(700)
  await expect(app.page.locator('#outside')).toHaveCount(0)
  await tapThere()
  await expect(app.page.locator('#outside')).toHaveCount(1)
})
