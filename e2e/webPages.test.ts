import { expect, front, test } from './app'

test('a page of the server keeps what was typed while there is no line, and waits for one to open', async ({
  world,
}) => {
  const app = await world.as(await world.newPerson('小节拍'))
  const context = app.page.context()
  const open = () => app.open('/pages/mirkActivity/activitySignUp', { type: 'summer-concert', infoId: '' })
  const shown = front(app.page, 'pages/mirkActivity/activitySignUp')
  const form = shown.frameLocator('iframe')

  await open()
  await form.getByLabel('姓名').fill('小节拍')
  await form.getByLabel('手机号').fill('+86 137 1234 0001')
  await context.setOffline(true)
  await form.getByRole('button', { name: '报名' }).click()
  await expect(form.getByRole('alert')).toHaveText('网络错误，请重试。')
  await context.setOffline(false)
  const refusal = { status: 400, json: { code: '0001', error: 'too much from people who have not signed in' } }
  await context.route('**/activitySignUpRouter**', (route) => route.fulfill(refusal), { times: 1 })
  await form.getByRole('button', { name: '报名' }).click()
  await expect(form.getByRole('alert')).toHaveText('现在提交不了，请过一会儿再试。')
  await form.getByRole('button', { name: '报名' }).click()
  await expect(form.getByText('我们会打 13712340001 和你联系')).toBeVisible()

  await app.page.getByRole('button', { name: '返回' }).click()
  await expect(shown).toBeHidden()
  await context.setOffline(true)
  await open()
  await expect(shown.getByRole('button', { name: '重新加载' })).toBeVisible()
  await context.setOffline(false)
  await expect(form.getByLabel('姓名')).toBeVisible()
})
