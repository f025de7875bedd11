import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type Phone, type RequestOptions, type UserInfo } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase, insertUserInfo, selectUserInfo } from '@/practice'
import { useAppStore } from '@/store'
import { useOwnProfile } from './useOwnProfile'

const user = { objectId: 'u', userId: 'u' } as UserInfo
const relaunch = vi.fn(async () => {})
const modal = vi.fn<Phone['dialogs']['modal']>(async () => 'confirm')
const toast = vi.fn()
const sent: RequestOptions[] = []

/** The page, in front at first, of somebody whose requests get this answer. */
async function pageWith(answer: () => object) {
  const page = { show: () => {}, hide: () => {} }
  fakePhone({
    pages: { relaunch },
    dialogs: { modal, toast },
    onShow: (run) => void (page.show = run),
    onHide: (run) => void (page.hide = run),
    request: async (options) => {
      sent.push(options)
      return { status: 400, data: answer() }
    },
  })
  setActivePinia(createPinia())
  await initDatabase()
  await insertUserInfo(user)
  useAppStore().setUserInfo(user)
  storage.set('SESSION_TOKEN', 'mine')
  const reload = useOwnProfile()
  page.show()
  return { ...page, reload }
}
const refusal = () => ({ code: 119, error: 'no right to see this appUserInfo' })

beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  sent.length = 0
})

it('leads people whose login the server doesn’t know to the sign-in page, and says why', async () => {
  const { reload } = await pageWith(refusal)
  expect(await reload()).toBe(false)
  await expect.poll(() => modal).toHaveBeenCalledOnce()
  expect(relaunch.mock.calls).toEqual([['/pages/userLogin/userLogin']])
  expect([storage.get('SESSION_TOKEN'), await selectUserInfo()]).toEqual([null, []])
  // the server forgets it, too
  expect(sent.at(-1)).toMatchObject({ method: 'POST', headers: { 'X-Bmob-Session-Token': 'mine' } })
})

it('waits until they come back from where they are practising', async () => {
  const { reload, show, hide } = await pageWith(refusal)
  hide()
  await reload()
  expect(storage.get('SESSION_TOKEN')).toBe('mine')
  show()
  await expect.poll(() => relaunch).toHaveBeenCalledOnce()
})

it('signs nobody out for want of a line', async () => {
  const { reload } = await pageWith(() => {
    throw new Error('offline')
  })
  expect(await reload()).toBe(false)
  expect(toast.mock.calls).toEqual([['网络错误请重试']])
  expect([storage.get('SESSION_TOKEN'), await selectUserInfo()]).toMatchObject(['mine', [{ objectId: 'u' }]])
})

it('asks for nobody’s profile, as in a page that a guest opens by its address', async () => {
  const { reload } = await pageWith(refusal)
  useAppStore().logout()
  expect(await reload()).toBe(false)
  expect([sent, toast.mock.calls]).toEqual([[], []])
})
