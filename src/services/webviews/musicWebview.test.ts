import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { storage, type PageParams, type PracticeDetail, type Webview, type Webviews } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { getMusicScoreWebview, loadScore, uploadHistoryData } from './musicWebview'

const done: string[] = []
const view = {
  set: (name: string, value: unknown) => done.push(`${name} ${value}`),
  call: (name: string, mode: string) => done.push(`${name} ${mode}`),
  show: () => done.push('show'),
  close: () => done.push('close'),
} as unknown as Webview
const create = vi.fn<Webviews['create']>(() => view)

beforeEach(() => {
  vi.useFakeTimers()
  done.length = 0
  create.mockClear()
  fakePhone({ webviews: { create } })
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

it('gives the hidden page 5 s after each call, and the caller its turn after 650 ms', async () => {
  await uploadHistoryData()
  expect(create).not.toHaveBeenCalled()

  storage.set('PRACTICE_DETAIL_CACHE', [{ musicId: 'Flute-1' }] as PracticeDetail[])
  const resolved = vi.fn()
  void uploadHistoryData().then(resolved)
  await vi.advanceTimersByTimeAsync(649)
  expect(done).toEqual(['MainPageVue.manageSavePracticeHistory save-current'])
  expect(resolved).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(resolved).toHaveBeenCalled()

  void uploadHistoryData()
  await vi.advanceTimersByTimeAsync(4999)
  expect(done).not.toContain('close')
  await vi.advanceTimersByTimeAsync(1)
  expect(done.at(-1)).toBe('close')
})
