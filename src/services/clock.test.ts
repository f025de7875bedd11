import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { currentDay, now, setAhead } from '@/data/clock'
import { storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { askTime } from './clock'

it('goes by the server’s clock, whatever the phone’s says, and by the last answer when there is none', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-02T09:00') })
  let answer: () => Promise<{ status: number; data: unknown }>
  fakePhone({ request: () => answer() })
  setActivePinia(createPinia())
  answer = async () => {
    // two seconds there, two seconds back
    vi.setSystemTime(Date.now() + 4000)
    return { status: 200, data: { timestamp: new Date('2027-01-01T09:00:02').getTime() / 1000 } }
  }
  await askTime()
  expect([currentDay(), now()]).toEqual(['2027-01-01', new Date('2027-01-01T09:00:04')])
  answer = async () => ({ status: 502, data: '<html>' })
  await askTime()
  vi.setSystemTime(Date.now() + 60_000)
  expect(now()).toEqual(new Date('2027-01-01T09:01:04'))
  // for web views, and for a start without a line
  expect(storage.get('CLOCK_AHEAD')).toBe('-86400000')
  setAhead(0)
  vi.useRealTimers()
})
