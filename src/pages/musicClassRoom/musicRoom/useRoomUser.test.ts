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
