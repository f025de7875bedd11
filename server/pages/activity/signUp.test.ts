import { expect, it } from 'vitest'
import { testStore } from '../../testStore'
import { openSignUp } from './signUp'

const { store } = testStore()

it('a form that comes twice signs up once, and is told alike', () => {
  const profile = { mobilePhoneNumber: '13912345678', bmob_owner_id: '' }
  const { objectId: userId } = store.create('appUserInfo', profile as never)
  const send = (name: string) =>
    String(openSignUp(store, { type: 'summer-concert', userId, infoId: '' })!.answer({ name, phone: '13912345678' }))
  expect(send('小音符')).toContain('报名成功')
  expect(send('小音符')).toContain('报名成功')
  send('小节拍')
  expect(store.all('_SignUp').map(({ name }) => name)).toEqual(['小音符', '小节拍'])
})
