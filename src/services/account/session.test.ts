import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { events, storage } from '@/phone'
import { useAppStorageStore, useAppStore } from '@/store'
import { loginSuccessOnceProc, refreshWelcomeHint } from '.'

beforeEach(() => setActivePinia(createPinia()))

describe('the welcome hint', () => {
  const hint = (version: unknown) => ({ version, hint: '你好' }) as { version: string; hint: string }
  it.each<[unknown, unknown, boolean]>([
    [undefined, 1, true],
    [1, 1, false],
    [9, 10, true],
    ['2021-05', '2021-04', false],
  ])('closed %s, offered %s: shows %s', (closed, offered, show) => {
    if (closed) storage.set('APP_WELCOME_HINT', { ...hint(closed), show: true })
    refreshWelcomeHint({ welcomeHint: hint(offered) })
    expect(useAppStorageStore().welcomeHint.show).toBe(show)
  })
})

const sync = vi.hoisted(() => {
  const steps: unknown[][] = []
  const step =
    (name: string) =>
    async (...args: unknown[]) => {
      steps.push([name, ...args])
      if (name === sync.failing) throw new Error('no line')
    }
  const names = ['uploadHistoryData', 'syncBmobDataToLocal', 'syncLocalDataToBmob']
  const all = [...names, 'syncBmobSummaryToLocal', 'syncLocalSummaryToBmob']
  return { steps, failing: '', parts: Object.fromEntries(all.map((name) => [name, step(name)])) }
})
vi.mock('../sync', () => sync.parts)

it('starts a session by bringing the practice data together, for the user of that moment', async () => {
  useAppStore().setUserInfo({ ...useAppStore().userInfo, objectId: 'student001' })
  await loginSuccessOnceProc()
  useAppStore().logout()
  await expect.poll(() => sync.steps).toHaveLength(5)
  expect(sync.steps).toEqual([
    ['uploadHistoryData'],
    ['syncBmobSummaryToLocal', 'student001'],
    ['syncBmobDataToLocal'],
    ['syncLocalDataToBmob'],
    ['syncLocalSummaryToBmob', 'student001'],
  ])
})

it('sends what it can though nothing can be read, and reads once the line is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  useAppStore().setUserInfo({ ...useAppStore().userInfo, objectId: 'student001' })
  sync.steps.length = 0
  sync.failing = 'syncBmobDataToLocal'
  await loginSuccessOnceProc()
  await expect.poll(() => sync.steps).toHaveLength(5)
  sync.failing = ''
  events.emit('online')
  await expect.poll(() => sync.steps.slice(5)).toEqual(sync.steps.slice(0, 5))
})
