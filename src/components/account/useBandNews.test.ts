import { expect, it, vi } from 'vitest'
import { storage, type Phone, type Webview } from '@/phone'
import { create, get, pointer } from '@/services/request'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { useBandNews } from './useBandNews'

const server = testServer()
const modal = vi.fn<Phone['dialogs']['modal']>()

/** A phone that is new to somebody, with a page that tells the news. `show` resolves when nothing more happens. */
async function phoneOf(userId: string, number: string) {
  modal.mockReset().mockResolvedValue('confirm')
  const page = { onShow: () => {}, hide: () => {}, score: undefined as Webview | undefined }
  const phone = testPhone(server.address, userId)
  await phone.use({
    dialogs: { modal },
    onShow: (run) => void (page.onShow = run),
    onHide: (run) => void (page.hide = run),
    webviews: { top: () => page.score },
  })
  const login = await fetch(`${server.address}/1/login?mobilePhoneNumber=${number}&smsCode=123456`)
  phone.token = ((await login.json()) as { sessionToken: string }).sessionToken
  let running = 0
  phone.between = (_options, pass) => (running++, pass().finally(() => running--))
  useBandNews()
  async function show() {
    page.onShow()
    await expect.poll(() => running).toBe(0)
    await new Promise((later) => setTimeout(later, 20))
  }
  return Object.assign(page, { phone, show })
}

async function join(userId: string, role: '1' | '2') {
  await testPhone(server.address, 'staff').use()
  const member = pointer('appUserInfo', userId)
  await create('bandUserRelation', { band: pointer('bandList', 'band000001'), member, partName: '长笛', role })
}
const QING = ['student007', '13800000014'] as const

it('tells a player from before once, on whichever phone, and what to do who doesn’t want it', async () => {
  await join(QING[0], '2')
  const first = await phoneOf(...QING)
  modal.mockResolvedValueOnce('dismissed')
  await first.show()
  await first.show()
  // the back key has put it off
  expect(modal).toHaveBeenCalledTimes(2)
  expect(modal.mock.lastCall![0]).toMatchObject({ showCancel: false, content: expect.stringContaining('移出乐团') })
  await first.show()
  expect(modal).toHaveBeenCalledTimes(2)
  expect(await get('appUserInfo', QING[0])).toMatchObject({ knowsBandSees: 'days' })

  await (await phoneOf(...QING)).show()
  expect(modal).not.toHaveBeenCalled()
})

it('interrupts nobody who has opened a page or a score meanwhile, and tells them later', async () => {
  await join('student006', '2')
  const page = await phoneOf('student006', '13800000011')
  const asked = page.show()
  page.hide()
  await asked
  page.score = {} as Webview
  await page.show()
  expect(modal).not.toHaveBeenCalled()
  page.score = undefined
  await page.show()
  expect(modal).toHaveBeenCalledOnce()
})

it.each([
  ['a player who has read it in the invitation', 'student005', '13800000010'],
  ['who guides a band', 'teacher004', '13800000013'],
  ['who is in none', 'student002', '13800000006'],
])('has nothing to tell %s, and doesn’t ask again', async (_who, id, number) => {
  if (id === 'teacher004') await join(id, '1')
  const { show, phone } = await phoneOf(id, number)
  await show()
  expect([modal.mock.calls, storage.get('KNOWS_BAND_SEES')]).toEqual([[], 'true'])
  phone.between = () => Promise.reject(new Error('asked again'))
  const between = vi.spyOn(phone, 'between')
  await show()
  expect(between).not.toHaveBeenCalled()
})
