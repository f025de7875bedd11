import { expect, it } from 'vitest'
import { pointer } from '../../../src/data/backend'
import { testStore } from '../../testStore'
import { checkInPage } from './checkIn'

const { store } = testStore()

function checkIn(image: object[], bmob_owner_id = '', task: object = { course: pointer('course', 'activity') }) {
  const profile = { mobilePhoneNumber: '13912345678', bmob_owner_id, nickName: '小雨', avatarUrl: '' }
  const student = pointer('appUserInfo', store.create('appUserInfo', profile as never).objectId)
  const taskInfo = pointer('musicTask', store.create('musicTask', task as never).objectId)
  return store.create('musicTaskAnswer', { student, taskInfo, image } as never).objectId
}

it.each([
  ['/media/a.jpg', '/media/a.jpg?x-oss-process=image/resize,w_1200/auto-orient,1'],
  [
    '/media/a.jpg?x-oss-process=image/auto-orient,1/rotate,90',
    '/media/a.jpg?x-oss-process=image/resize,w_1200/auto-orient,1/rotate,90',
  ],
  ['https://elsewhere.example/a.jpg?b=1', 'https://elsewhere.example/a.jpg?b=1'],
])('asks for a photograph as large as it is shown: %s', (url, asked) => {
  expect(checkInPage(store, checkIn([{ url }]))).toContain(`<img src="${asked}"`)
})

it('shows nothing of somebody who has closed the account', () => {
  const { objectId: login } = store.create('_User', { username: '13912345678', mobilePhoneNumber: '13912345678' })
  const id = checkIn([], login)
  expect(checkInPage(store, id)).toContain('小雨')
  store.update('_User', login, { isDestroy: true })
  expect(checkInPage(store, id)).toBeUndefined()
})

it('shows no homework', () => {
  expect(checkInPage(store, checkIn([], '', { room: pointer('campMember', 'room') }))).toBeUndefined()
})
