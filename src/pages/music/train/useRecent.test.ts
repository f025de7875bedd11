/*
 * Checks that the recent days reach back across the start of a month.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import type { UserInfo } from '@/phone'
import { initDatabase, insertaSummaryBySummary } from '@/practice'
import { useAppStore } from '@/store'
import { useRecent } from './useRecent'

afterEach(() => void vi.useRealTimers())

it('shows on the first of a month what was practised the day before', async () => {
  // Only the date is faked, so timers keep running for the database. Months count from 0, which
  // makes 5 June.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 1) })
  setActivePinia(createPinia())
  useAppStore().setUserInfo({ objectId: 'me' } as UserInfo)
  await initDatabase()
  for (const summaryDate of ['2024-05-31', '2024-05-02', '2024-05-01'])
    await insertaSummaryBySummary({ userId: 'me', summaryDate } as Parameters<typeof insertaSummaryBySummary>[0])
  const { days, load } = useRecent()
  await load()
  // Counting today, 31 days back from 1 June begin on 2 May, so 1 May falls out.
  expect(days.value?.map(({ summaryDate }) => summaryDate)).toEqual(['2024-05-31', '2024-05-02'])
})
