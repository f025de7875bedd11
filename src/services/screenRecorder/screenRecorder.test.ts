import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { device } from '@/phone'

const calls: string[] = []
let answer: (record: object | string) => void
let create: ReturnType<typeof vi.fn>
const note = (name: string) =>
  vi.fn(async (...args: unknown[]) => void calls.push([name, ...args.map(String)].join(' ')))

/** A new app on a phone of that system. */
async function start(system: 'iOS' | 'Android') {
  vi.resetModules()
  const info = { ...device.info(), system }
  const { ScreenRecorder } = await import('.')
  const { fakePhone } = await import('@/phone/fake')
  create = vi.fn(async () => ({
    async setEventObserver({ RecordScreenCallback }: Record<string, (text: string) => void>) {
      answer = (record) => RecordScreenCallback!(typeof record === 'string' ? record : JSON.stringify(record))
    },
    GetRecordScreenPermission: note('permission'),
    StartRecordScreen: note('start'),
    EndRecordScreen: note('end'),
    ShowVideoWithFrame: note('window'),
    HiddenVideo: note('hide'),
    showBackCameraView: note('page'),
  }))
  fakePhone({ device: { info: () => info }, plugins: { create: create as never } })
  return ScreenRecorder
}

/** How a call has ended so far. */
function watch(call: Promise<void>) {
  const seen = { state: 'pending' }
  call.then(
    () => (seen.state = 'resolved'),
    (reason) => (seen.state = `rejected ${reason}`),
  )
  return seen
}

beforeEach(() => {
  calls.length = 0
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('initialises once, and a page opens without waiting for that', async () => {
  const recorder = await start('Android')
  const ready = recorder.init()
  await recorder.showWebView('/a', 'musicScoreTrain', '0')
  await recorder.showWebView('/a')
  expect([await ready, await recorder.init()]).toEqual(Array(2).fill('init data authority success'))
  await recorder.showCameraWindow({ x: 0, y: 0, w: 1, h: 1 })
  await recorder.hideCameraWindow()
  expect(create).toHaveBeenCalledOnce()
  expect(calls).toEqual([
    'permission',
    `page ${btoa('{"url":"/a","key":"musicScoreTrain","version":"0"}')}`,
    `page ${btoa('{"url":"/a"}')}`,
  ])
})

it('has the camera window on an iPhone, where pages go by their address', async () => {
  const recorder = await start('iOS')
  await recorder.init()
  await recorder.showWebView('/a', 'musicScoreTrain', '0')
  await recorder.showCameraWindow({ x: 0, y: 0.5, w: 1, h: 0.5 })
  await recorder.hideCameraWindow()
  expect(calls).toEqual(['page /a', 'window {"x":0,"y":0.5,"w":1,"h":0.5}', 'hide'])
})

it.each([
  ['Android', { type: 'success' }, { type: 'fail' }, 5000],
  ['iOS', { errorCode: '0' }, { errorCode: '1' }, 10_000],
] as const)('%s: a start ends with the answer, or without one in time', async (system, good, bad, limit) => {
  const recorder = await start(system)
  await expect(recorder.startRecord(0)).rejects.toThrow()
  await recorder.init()

  const first = watch(recorder.startRecord(3500))
  await vi.advanceTimersByTimeAsync(limit - 1)
  for (const other of ['no JSON', 'null', { action: 'startTest', ...good }, { action: 'stop', ...good }]) answer(other)
  await vi.advanceTimersByTimeAsync(0)
  expect(first.state).toBe('pending')
  await vi.advanceTimersByTimeAsync(1)
  expect(first.state).toBe('rejected undefined')
  answer({ action: 'start', ...good })

  const [second, third] = [watch(recorder.startRecord('0')), watch(recorder.startRecord(0))]
  await vi.advanceTimersByTimeAsync(0)
  answer({ action: 'start', ...good })
  await vi.advanceTimersByTimeAsync(0)
  expect([second.state, third.state]).toEqual(['pending', 'resolved'])

  const fourth = watch(recorder.startRecord(0))
  await vi.advanceTimersByTimeAsync(0)
  answer({ action: 'start', ...bad })
  await vi.advanceTimersByTimeAsync(0)
  expect(fourth.state).toBe('rejected undefined')
  expect(calls).toContain('start 3500')
})

it('leaves the album two seconds after a stop, and none after a failed one', async () => {
  const recorder = await start('Android')
  await recorder.init()
  const stop = watch(recorder.stopRecord())
  await vi.advanceTimersByTimeAsync(0)
  answer({ action: 'stop', type: 'success' })
  await vi.advanceTimersByTimeAsync(1999)
  expect(stop.state).toBe('pending')
  await vi.advanceTimersByTimeAsync(1)
  expect(stop.state).toBe('resolved')

  const failed = watch(recorder.stopRecord())
  await vi.advanceTimersByTimeAsync(0)
  answer({ action: 'stop', type: 'fail' })
  await vi.advanceTimersByTimeAsync(0)
  expect(failed.state).toBe('rejected undefined')
})
