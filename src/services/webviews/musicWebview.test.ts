import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { storage, type PageParams, type PracticeDetail, type Webview, type Webviews } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase } from '@/practice'
import { getMusicScoreWebview, loadScore, uploadHistoryData } from './musicWebview'

const done: string[] = []
let closed = () => {}
const view = {
  set: (name: string, value: unknown) => done.push(`${name} ${value}`),
  call: (name: string, mode: string) => done.push(`${name} ${mode}`),
  show: () => done.push('show'),
  close: () => closed(),
  onClose: (run: () => void) => (closed = run),
} as unknown as Webview
const create = vi.fn<Webviews['create']>(() => view)
let inUse: Webview | undefined

beforeEach(() => {
  vi.useFakeTimers()
  done.length = 0
  create.mockClear()
  fakePhone({ webviews: { create, get: () => inUse } })
})
afterEach(() => vi.useRealTimers())

describe('opening a piece', () => {
  it('tells the page its system and screen before anybody sees it', () => {
    loadScore({ musicScoreId: 'Flute-1', musicInstrument: 'Flute' } as PageParams)
    expect(done).toEqual([])
    vi.advanceTimersByTime(10)
    expect(done).toEqual(['commonAPI.osType android', 'commonAPI.screen phone', 'show'])
  })

  it('refuses an id that would lead to another folder', () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {})
    expect(loadScore({ musicScoreId: '../musicJSON/x', musicInstrument: 'Flute' } as PageParams)).toBeUndefined()
    expect(storage.get('LOAD_MUSIC_PARAMS')).toBeNull()
  })

  it.each([
    ['iPad', { background: '#000', style: 'light' }],
    ['phone', undefined],
    [undefined, undefined],
  ] as const)('has the status bar of a %s', (deviceType, statusbar) => {
    getMusicScoreWebview(deviceType)
    expect(create.mock.lastCall?.[2]?.statusbar).toEqual(statusbar)
  })
})

it.each([
  ['has saved them and closed itself', 300],
  ['could not be loaded, after 5 s', 5000],
])('opens a hidden page for runs that wait, until it %s', async (_case, ms) => {
  await uploadHistoryData()
  expect(create).not.toHaveBeenCalled()

  storage.set('PRACTICE_DETAIL_CACHE', [{ musicId: 'Flute-1' }] as PracticeDetail[])
  inUse = view
  await uploadHistoryData()
  expect(create, 'somebody plays').not.toHaveBeenCalled()

  inUse = undefined
  const resolved = vi.fn()
  void uploadHistoryData().then(resolved)
  await initDatabase()
  await Promise.resolve()
  expect(done).toEqual(['MainPageVue.manageSavePracticeHistory save-current'])
  if (ms < 5000) setTimeout(() => view.close(), ms)
  await vi.advanceTimersByTimeAsync(ms - 1)
  expect(resolved).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(resolved).toHaveBeenCalled()
})
