import { expect, test } from './app'

test('a slow second tap is for nobody, a quick finger is served', async ({ world }) => {
  const { page, front, press, open } = await world.as(await world.newPerson('慢慢来'))
  await press('设置')
  const placeOf = async (name: string | RegExp) => {
    const button = front.getByRole('button', { name })
    await expect(button).toBeInViewport({ ratio: 1 })
    const { x, y, width, height } = (await button.boundingBox())!
    return [x + width / 2, y + height / 2] as const
  }
  const sheet = page.getByRole('dialog').getByText('可爱级')

  // a row that opens a sheet comes to lie under the finger
  const row = await placeOf('训练参数')
  await page.touchscreen.tap(...row)
  await placeOf(/^训练难易级别/)
  await page.waitForTimeout(300)
  await page.touchscreen.tap(...row)
  await page.waitForTimeout(700)
  await expect(sheet).toBeHidden()
  await page.touchscreen.tap(...row)
  await expect(sheet).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).tap()
  await expect(sheet).toBeHidden()

  // the arrows of pages that lie on each other are one to the finger
  for (const route of ['/pages/setting/aboutMe/aboutMe', '/pages/my/aboutAs']) await open(route)
  const arrow = await placeOf('返回')
  for (let i = 0; i < 3; i++) {
    await page.touchscreen.tap(...arrow)
    await page.waitForTimeout(150)
  }
  await expect(front).toHaveAttribute('data-route', 'pages/setting/setting/setting')
})
