// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { setAhead } from '@/data/clock'
import { DAY } from '@/data/durations'
import { storage, type PageParams, type UserInfo } from '@/phone'
import { initDatabase, insertUserInfo, selectDayListByDate, selectSummaryWithUserId } from '@/practice'
import type { PageState } from './state'
import type { Studio } from './studio'
import { Visit } from './visit'

afterEach(() => {
  setAhead(0)
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

it.each([
  ['Asia/Shanghai', '2024-05-21'],
  ['America/New_York', '2024-05-20'],
])('stands on the day of its place, %s, though the phone’s clock is a day ahead', async (zone, today) => {
  vi.stubEnv('TZ', zone)
  const isNow = Date.parse('2024-05-21T01:00:00Z')
  vi.useFakeTimers({ toFake: ['Date'], now: isNow + DAY })
  setAhead(-DAY)
  await initDatabase()
  const me = { objectId: zone, userId: zone } as UserInfo
  storage.set('TOLV_USER_INFO', me)
  await insertUserInfo(me)

  const studio = { player: { getCurrentStepIdx: () => 0 }, analyser: { analysisMode: 'PRACTICE' } }
  const piece = { musicId: 'Flute-1', musicScoreName: '音阶' } as PageParams
  const visit = new Visit(studio as unknown as Studio, { pageType: 'DETECT' } as PageState, piece)
  visit.beginPlaying()
  vi.setSystemTime(Date.now() + 60_000)
  visit.endPlaying()
  await visit.store()
  expect(await selectDayListByDate()).toMatchObject([{ trainTimeBySec: 60, stayTime: 1 }])
  expect(await selectSummaryWithUserId(zone)).toMatchObject([{ summaryDate: today }])
})
