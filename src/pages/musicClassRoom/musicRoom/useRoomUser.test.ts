import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { useRoomUser } from './useRoomUser'

it('says nothing to people who come back from the messenger without signing in', async () => {
  const toast = vi.fn()
  const cancelled = Object.assign(new Error(), { code: 'cancelled' })
  fakePhone({ dialogs: { toast }, messenger: { signIn: () => Promise.reject(cancelled) } })
  setActivePinia(createPinia())
  useAppStore().setUserInfo({ ...useAppStore().userInfo, mobilePhoneNumber: '13900000000' })
  await useRoomUser().loginMusicRoom()
  expect(toast).not.toHaveBeenCalled()
})

it('tells a child whose messenger leads to another account so, and not that there are no rooms', async () => {
  setActivePinia(createPinia())
  const app = useAppStore()
  const child = { ...app.userInfo, objectId: 'child', mobilePhoneNumber: '13900000000', unionId: 'mother' }
  const inRooms = { objectId: 'room user', nickName: '小雨', unionId: 'mother', avatarUrl: '', phone: '13900000000' }
  let unionId = ''
  fakePhone({
    request: async ({ url }) => ({
      status: 200,
      data: url.includes('musicClassUser') ? { results: [{ ...inRooms, unionId }] } : { ...child, unionId },
    }),
  })
  // as this phone remembers it
  app.setUserInfo(child)
  app.setMusicRoomUserInfo(inRooms)
  const { isLogin, isElsewhere, enter } = useRoomUser()
  await enter()
  expect([isLogin.value, isElsewhere.value]).toEqual([false, true])
  unionId = 'mother'
  await enter()
  expect(isLogin.value).toBe(true)
})
