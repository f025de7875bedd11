import { pointer } from '../src/backend/tables'
import { ACTIVITY_REVIEW_CAMP } from '../src/data/camps'
import { expect, goBack, test, type App } from './app'

const ACTIVITY = 'pages/mirkActivity/mirkActivity'
const toast = ({ page }: App, text: string) => expect(page.getByText(text, { exact: true })).toBeVisible()
const nothing = () => ({ image: [], video: { url: '' }, audio: { url: '' } })

test('an activity: three pages of check-ins, one more by a participant, stars only by a reviewer', async ({
  world,
}) => {
  const { courseId, students, teacher } = await world.newCamp()
  const times = { startDate: '2026-01-01', endDate: '2027-12-31', times: 21 }
  const course = pointer('course', courseId)
  const task = await world.create('musicTask', { text: '唱谱', ...nothing(), ...times, course, newAnsCnt: 41 })
  const [taskInfo, student] = [pointer('musicTask', task.objectId), pointer('appUserInfo', students[1].objectId)]
  const video = { url: '/media/seed/film.mp4' }
  for (let i = 1; i <= 41; i++)
    await world.create('musicTaskAnswer', { text: `第${i}次`, ...nothing(), video, taskInfo, student, comment: [] })
  const room = { boardRoomUUID: '', code: `review-${teacher.objectId}`, name: '', remarkName: '' } as const
  const campInfo = pointer('musicCamp', ACTIVITY_REVIEW_CAMP.objectId)
  const userInfo = pointer('appUserInfo', teacher.objectId)
  await world.create('campMember', { ...room, campInfo, userInfo, status: 'valid' })
  const newAnswers = async () => (await world.get('musicTask', task.objectId)).newAnsCnt

  const query = `taskId=${task.objectId}&courseName=测试打卡&qrconfig=activity21`
  const participant = await world.as(students[0], `${ACTIVITY}?${query}`)
  const cards = participant.front.locator('article')
  await expect(cards).toHaveCount(20)
  await expect(participant.front.getByRole('navigation', { name: '翻页' })).toHaveText(/第1页\/共3页/)
  await participant.press('到达底页')
  await expect(cards).toHaveCount(1)
  await expect(participant.front.getByRole('button', { name: '下一页' })).toHaveCount(0)
  await participant.press('返回首页')
  await expect(cards).toHaveCount(20)

  // the back key closes the menu, not the page
  const speak = participant.page.getByRole('button', { name: '语音' })
  await cards.first().getByRole('button', { name: '评论' }).click()
  await expect(speak).toBeVisible()
  await goBack(participant.page)
  await expect(speak).toBeHidden()
  await expect(participant.front).toHaveAttribute('data-route', ACTIVITY)

  for (const [way, heading] of [
    ['活动规则', '测试课'],
    ['打卡礼物', '打卡礼物'],
  ] as const) {
    await participant.press(way)
    await expect(participant.front.frameLocator('iframe').getByRole('heading', { name: heading })).toBeVisible()
    await participant.page.getByRole('button', { name: '返回' }).click()
  }

  await participant.press('打卡')
  await participant.answer('发送')
  await toast(participant, '打卡内容不能为空!')
  await expect(participant.page.getByText('打卡内容不能为空!')).toBeHidden()
  await participant.page.getByPlaceholder('请输入文字...').fill('我也来唱')
  await participant.answer('发送')
  await expect(cards.first()).toContainText('我也来唱')
  await expect(participant.front.getByRole('button', { name: '删除' })).toHaveCount(1)
  await expect(participant.front.getByRole('button', { name: '1星' })).toHaveCount(0)
  expect(await newAnswers()).toBe(42)

  const reviewer = await world.as(teacher, `${ACTIVITY}?${query}`)
  await expect(reviewer.front.getByRole('button', { name: '打卡', exact: true })).toHaveCount(0)
  // everybody watches a film, who reviews it writes, too
  for (const [app, writes] of [
    [participant, 0],
    [reviewer, 1],
  ] as const) {
    await app.front.getByRole('button', { name: '视频' }).first().click()
    const film = app.front.frameLocator('iframe')
    await expect(film.locator('video')).toBeVisible()
    await expect(film.getByRole('button', { name: '使用模板点评' })).toHaveCount(writes)
    await app.page.getByRole('button', { name: '返回' }).first().click()
  }
  for (const star of [4, 5]) {
    const stars = reviewer.front.locator('article').first()
    await stars.getByRole('button', { name: `${star}星` }).click()
    await reviewer.answer('提交')
    await expect(stars.getByRole('button', { pressed: true })).toHaveCount(star)
    expect(await newAnswers()).toBe(41)
  }
})

test('the sign-up page of the discover tab takes a name, and its way back is the tab', async ({ world }) => {
  const app = await world.as(await world.newPerson('小音符'))
  await app.open('/pages/mirkActivity/activitySignUp', { type: 'summer-concert', infoId: '' })
  const form = app.front.frameLocator('iframe')
  await form.getByLabel('姓名').fill('小音符')
  await form.getByLabel('手机号').fill('13912345678')
  await form.getByRole('button', { name: '报名' }).click()
  await expect(form.getByRole('heading', { name: '报名成功' })).toBeVisible()
  await app.page.getByRole('button', { name: '返回' }).click()
  await expect(app.front).toHaveAttribute('data-route', 'pages/find/find')
})

test('a link whose address is a script runs nothing: the page says that it can’t be opened', async ({ world }) => {
  const script = encodeURIComponent('javascript:parent.isStolen=true//')
  const app = await world.as(
    await world.newPerson('甲同学'),
    `pages/mirkActivity/activitySignUp?isAll=true&url=${script}`,
  )
  await expect(app.front.frameLocator('iframe').getByRole('alert')).toContainText('这个页面暂时打不开')
  expect(await app.page.evaluate(() => 'isStolen' in window)).toBe(false)
  await app.front.frameLocator('iframe').getByRole('button', { name: '返回' }).click()
  await expect(app.front).toHaveAttribute('data-route', 'pages/find/find')
})
