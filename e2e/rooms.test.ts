import { expect, test } from './app'
import { ROOM_ARGS, roomOn } from './room'

test.use({ launchOptions: ({ launchOptions }, use) => use({ ...launchOptions, args: ROOM_ARGS }) })

const TAB = 'pages/musicClassRoom/musicRoom/musicRoom'
const SHEET = 'server/seed/clips/sheet-1.png'

test('a teacher makes a room with scores, a student joins it by its number', async ({ world }) => {
  const [teacher, student] = await Promise.all([world.newPerson('范老师', '1'), world.newPerson('小莫')])
  // the messenger is asked only who has no identity yet
  for (const { objectId } of [teacher, student])
    await world.update('appUserInfo', objectId, { unionId: `e2e-${objectId}` })
  const [one, other] = await Promise.all([world.as(teacher, TAB), world.as(student, TAB)])

  await one.press('创建琴房')
  const dialog = one.page.getByRole('dialog')
  await dialog.getByPlaceholder('请输入琴房名称').fill('三重奏')
  await one.answer('1对3')
  await one.answer('确认')
  const card = one.front.locator('.room')
  await expect(card).toContainText('1对3')
  const code = /琴房号:(\d+)/.exec((await card.textContent())!)![1]!

  await test.step('a score is added, turned, and marked with a pen', async () => {
    await one.press('管理乐谱')
    await one.press('添加曲谱')
    await one.page.getByText('从手机相册选择').click()
    const [chooser] = await Promise.all([one.page.waitForEvent('filechooser'), one.answer('确定')])
    await chooser.setFiles(SHEET)
    await one.front.getByText('曲谱1').waitFor()
    await one.press('编辑')
    await one.front.getByText('曲谱1').click()
    await one.answer('旋转')
    await one.answer('取消')
    await one.front.getByText('曲谱1').click()
    await one.answer('确定') // saves first

    const pen = one.page.frameLocator('iframe.box')
    await expect(pen.locator('.sheet img')).toBeVisible()
    const sheet = (await pen.locator('.sheet').boundingBox())!
    await one.page.mouse.move(sheet.x + 50, sheet.y + 50)
    await one.page.mouse.down()
    await one.page.mouse.move(sheet.x + 200, sheet.y + 80, { steps: 5 })
    await one.page.mouse.up()
    await expect(pen.getByText('已保存')).toBeVisible()
    await pen.getByRole('button', { name: '返回' }).click()
    await expect(one.front.getByText('曲谱1')).toBeVisible()
    const [room] = await world.find('musicClassRoom', { where: { code } })
    const [score] = room!.scoreList!
    expect(score!.src).toMatch(/rotate,90$/)
    expect([score!.width, score!.height]).toEqual([866, 1600])
    await one.press('保存并返回')
  })

  await other.press('加入已有琴房')
  await other.page.getByPlaceholder('请输入琴房号').fill(code)
  await other.answer('确认')
  await expect(other.front.locator('.room')).toContainText('范老师')

  for (const { press, answer, page } of [one, other]) {
    await press('云授课')
    await answer('确定')
    await page.getByRole('dialog').getByText('请不要在琴房等候太长时间').waitFor()
    await answer('确定')
    await roomOn(page).seats.first().waitFor()
  }
  await expect.poll(roomOn(one.page).pictures).toBe(2)
  // the mark from before the lesson
  await expect.poll(roomOn(other.page).ink).toBeGreaterThan(300)
  await expect(roomOn(other.page).frame.getByText('三重奏')).toBeVisible()
  await one.page.evaluate(() => window.bench!.back())
  await roomOn(one.page).answer('离开琴房')
  await expect(one.page.locator('#outside')).toHaveCount(0)
  await expect(roomOn(other.page).seats).toHaveCount(1)
})

test('a deleted room says so to who has joined it', async ({ world }) => {
  const [teacher, student] = await Promise.all([world.newPerson('范老师', '1'), world.newPerson('小莫')])
  for (const { objectId } of [teacher, student])
    await world.update('appUserInfo', objectId, { unionId: `e2e-${objectId}` })
  const [one, other] = await Promise.all([world.as(teacher, TAB), world.as(student, TAB)])
  await one.press('创建琴房')
  await one.page.getByPlaceholder('请输入琴房名称').fill('临时')
  await one.answer('确认')
  const code = /琴房号:(\d+)/.exec((await one.front.locator('.room').textContent())!)![1]!
  await other.press('加入已有琴房')
  await other.page.getByPlaceholder('请输入琴房号').fill(code)
  await other.answer('确认')
  await other.front.locator('.room').waitFor()
  await one.press('删除')
  await one.answer('确定')
  await expect(one.front.locator('.room')).toHaveCount(0)

  // from a list that was read before
  await other.press('管理乐谱')
  await expect(other.front.getByText('这间琴房已被删除')).toBeVisible()
  await other.page.evaluate(() => window.bench!.back())
  await expect(other.front.getByText('这间琴房已被删除，不能再进入')).toBeVisible()
  await expect(other.front.getByRole('button', { name: '云授课' })).toBeHidden()
})

test('without a line nobody is asked to bind what they have bound', async ({ world }) => {
  const app = await world.as({ phone: '13800000002' }, 'pages/find/find')
  await app.page.evaluate(() => window.bench!.set({ network: 'off' }))
  await app.page.locator('.phone-tabs').getByRole('button', { name: '云琴房' }).click()
  await expect(app.front.getByRole('alert')).toBeVisible()
  await expect(app.front.getByText('微信登录')).toBeHidden()
  await app.page.evaluate(() => window.bench!.set({ network: 'on' }))
  await app.press('重新加载')
  await expect(app.front.getByRole('button', { name: '创建琴房' })).toBeVisible()
})

test('who isn’t known to the messenger reads what the rooms are for, and signs in by a tap', async ({ world }) => {
  const app = await world.as(await world.newPerson('小莫'), TAB)
  await expect(app.front.getByText('使用云琴房，请先绑定微信')).toBeVisible()
  const messenger = app.page.locator('#outside')
  await expect(messenger).toHaveCount(0)
  await app.press('微信登录')
  await expect(messenger).toHaveCount(1)
})
