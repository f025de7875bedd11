import { pointer } from '../src/backend/tables'
import { expect, front, reload, test } from './app'

const CAMP = 'pages/musicClassRoom/musicCamp/musicCamp'

test('who has no camp joins one from the me tab, and finds it in the camp tab', async ({ world }) => {
  const [{ campId }, person] = await Promise.all([world.newCamp(), world.newPerson('新同学')])
  const { campNo } = await world.get('musicCamp', campId)
  const app = await world.as(person, CAMP)
  await expect(app.front.getByText('您还未加入训练营')).toBeVisible()

  await app.open('/pages/my/my')
  await app.front.getByText('加入师生陪练').click()
  await app.page.getByPlaceholder('请输入训练营ID').fill('1')
  await app.page.getByPlaceholder('请输入您的真实姓名').fill('陈新')
  await app.answer('确认')
  await expect(app.page.getByText('没有这个训练营')).toBeVisible()

  // what was typed is still there
  await app.page.getByPlaceholder('请输入训练营ID').fill(String(campNo))
  await app.answer('确认')
  await expect(app.page.getByText('加入训练营成功')).toBeVisible()
  await expect(app.front.getByText('切换师生陪练训练营')).toBeVisible()
  await app.open(`/${CAMP}`)
  await expect(app.front.getByText('测试营')).toBeVisible()
  await expect(app.front.getByText('陈新')).toBeVisible()
})

test('a teacher removes nobody, a removed one finds the own camp again', async ({ world }) => {
  const [{ campId, teacher: leader }, own, person] = await Promise.all([
    world.newCamp(),
    world.newCamp(),
    world.newPerson('客座老师', '1'),
  ])
  const join = (camp: string) =>
    world.create('campMember', {
      boardRoomUUID: '',
      name: '',
      remarkName: '',
      status: 'valid',
      userInfo: pointer('appUserInfo', person.objectId),
      campInfo: pointer('musicCamp', camp),
    })
  await world.update('musicCamp', own.campId, { name: '自己的营' })
  await join(own.campId)
  const { objectId: memberId } = await join(campId)

  const app = await world.as(person, CAMP)
  await app.open('/pages/musicClassRoom/campMyTeacherList/campMyTeacherList', { campId, role: 'leader' })
  await app.press(`${leader.nickName}的更多操作`)
  await expect(app.page.getByText('修改姓名', { exact: true })).toBeVisible()
  await expect(app.page.getByText('删除老师')).toBeHidden()
  await app.page.getByText('取消', { exact: true }).click()

  await app.open('/pages/musicClassRoom/addOtherCamp/addOtherCamp')
  await app.front.locator('article', { hasText: '测试营' }).getByRole('button', { name: '切换' }).click()
  await expect(front(app.page, CAMP).getByText('测试营')).toBeVisible()
  await world.update('campMember', memberId, { status: 'delete' })
  await reload(app.page)
  await expect(app.page.getByText('查找训练营信息失败')).toBeVisible()
  await app.press('重新加载')
  await expect(app.front.getByText('自己的营')).toBeVisible()
})

test('a timetable that cannot be read is not called empty', async ({ world }) => {
  const { students } = await world.newCamp()
  const { page, front, press } = await world.as(students[0], CAMP)
  const lessons = '**/classes/appointmentLesson**'
  await page.route(lessons, (route) => route.abort())
  await page.reload()
  await front.getByRole('tab', { name: '课表' }).click()
  await expect(front.getByText('网络错误请重试')).toBeVisible()
  await expect(front.getByText('暂无记录')).toBeHidden()

  await page.unroute(lessons)
  await press('重新加载')
  await expect(front.getByText('暂无记录')).toBeVisible()
})
