import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import type { RequestOptions } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { usageHeartbeat } from './usageHeartbeat'

const sent: RequestOptions[] = []
/** What was sent since the last call and in the seconds from now. */
async function during(seconds: number) {
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  return sent.splice(0)
}
const signIn = () => useAppStore().setUserInfo({ ...useAppStore().userInfo, objectId: 'u' })

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2021-03-05T08:00:00+08:00') })
  setActivePinia(createPinia())
  fakePhone({
    request: async (options) => {
      sent.push(options)
      return { status: 200, data: { updatedAt: 'now' } }
    },
  })
})

it('writes every two minutes, and at once after an absence of more than a minute', async () => {
  const app = usageHeartbeat()
  signIn()
  app.shown()
  expect(await during(1)).toMatchObject([
    {
      method: 'PUT',
      url: expect.stringMatching(/classes\/appUserInfo\/u$/),
      data: { lastUseAppDateTime: { __type: 'Date', iso: '2021-03-05 08:00:00' } },
    },
  ])
  expect(await during(240)).toHaveLength(2)

  app.hidden()
  expect(await during(30)).toHaveLength(0)
  app.shown()
  expect(await during(1)).toHaveLength(0)

  app.hidden()
  expect(await during(90)).toHaveLength(0)
  app.shown()
  expect(await during(1)).toHaveLength(1)
  expect(await during(240)).toHaveLength(2)

  app.hidden()
  await during(60)
  expect(await during(600)).toHaveLength(0)
})

it('waits for a sign-in with one attempt, however often the app comes back', async () => {
  const app = usageHeartbeat()
  app.shown()
  for (const _return of [1, 2, 3]) {
    app.hidden()
    await during(70)
    app.shown()
  }
  expect(sent).toEqual([])
  expect(vi.getTimerCount()).toBe(1)
  signIn()
  expect(await during(10)).toHaveLength(1)
  expect(await during(120)).toHaveLength(1)
})
