import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { pause } from '@/data/pause'
import { storage, type UserInfo } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase, insertaSummaryBySummary, insertNewStudentTrain, insertRow } from '@/practice'
import { useAppStore } from '@/store'
import { useDay } from './useDay'

const DAY = '2024-05-07'
const run = (objectId: string, userId: string, time = '19:00:00') => ({
  objectId,
  userId,
  id: 'Flute-sy-3-1-1',
  fieldRsvd2: '音阶',
  fieldRsvd3: 'no list',
  trainStartDate: `${DAY} ${time}`,
})
const summary = (userId: string) => ({ userId, summaryDate: DAY, maxScore: 93 })

beforeEach(async () => {
  fakePhone()
  setActivePinia(createPinia())
  const user = { objectId: 'me' } as UserInfo
  useAppStore().setUserInfo(user)
  storage.set('TOLV_USER_INFO', user)
  await initDatabase()
  await insertRow('TRAINLIST', run('early', 'me'))
  await insertRow('TRAINLIST', run('late', 'me', '20:00:00'))
  await insertNewStudentTrain(run('copy', 'pupil') as Parameters<typeof insertNewStudentTrain>[0])
})

it.each([
  ['own runs, the latest first', 'me', undefined, ['late', 'early']],
  ["a student's runs", 'pupil', 'pupil', ['copy']],
  ['nothing without a summary of the day', 'pupil', undefined, []],
])('lists %s', async (_case, summarised, studentId, ids) => {
  await insertaSummaryBySummary(summary(summarised) as Parameters<typeof insertaSummaryBySummary>[0])
  const { runs, load } = useDay()
  await load(DAY, studentId)
  expect(runs.value?.map(({ objectId }) => objectId)).toEqual(ids)
})

it('reads from the server what this phone lacks of a day, and tells when it can’t', async () => {
  const OLD = '2024-01-07'
  const answer = {
    status: 200,
    data: { count: 1, results: [{ ...run('old', 'me'), trainStartDate: `${OLD} 08:00:00`, fieldRsvd3: '' }] },
  }
  const onSlowLine = async () => {
    await pause(100)
    return answer
  }
  const request = vi.fn(onSlowLine).mockRejectedValueOnce(new Error('no line'))
  fakePhone({ request })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const user = { objectId: 'me' } as UserInfo
  useAppStore().setUserInfo(user)
  await initDatabase()
  const day = { userId: 'me', summaryDate: OLD, sumCount: 1 }
  await insertaSummaryBySummary(day as Parameters<typeof insertaSummaryBySummary>[0])

  const { runs, isOffline, load } = useDay()
  await load(OLD)
  expect([runs.value, isOffline.value]).toEqual([[], true])
  request.mockClear()
  const loading = load(OLD)
  await expect.poll(() => request.mock.calls.length, { interval: 1 }).toBe(1)
  // the page reads again as other days arrive
  await Promise.all([loading, load(OLD)])
  expect(request).toHaveBeenCalledOnce()
  expect([runs.value?.map(({ objectId }) => objectId), isOffline.value]).toEqual([['old'], false])
  request.mockClear()
  await load(OLD)
  expect(request).not.toHaveBeenCalled()
})
