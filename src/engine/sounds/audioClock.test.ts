import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AudioClock } from './audioClock'

const STEP = 0.008

/** An audio clock that moves in steps, and only while it runs. */
function fakeContext(time: number, state: AudioContextState = 'running') {
  let since = performance.now()
  const context = {
    state,
    get exact() {
      return time + (context.state === 'running' ? (performance.now() - since) / 1000 : 0)
    },
    get currentTime() {
      return Math.floor(context.exact / STEP) * STEP
    },
    set(next: AudioContextState) {
      time = context.exact
      since = performance.now()
      context.state = next
    },
    resume: vi.fn(async () => context.set('running')),
  }
  return context
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const measured = async (clock: AudioClock) => {
  const answer = clock.measure()
  await vi.advanceTimersByTimeAsync(1500)
  return answer
}

it.each([0.05, 20_000])('finds the audio clock between its steps, %d s after it began', async (time) => {
  const context = fakeContext(time)
  const clock = new AudioClock(context)
  expect(await measured(clock)).toEqual({ code: '0000', info: 'get offset success' })
  for (let i = 0; i < 20; i++) {
    await vi.advanceTimersByTimeAsync(7)
    expect(Math.abs(clock.now - context.exact)).toBeLessThan(0.003)
  }
})

it.each([
  ['needs a tap first', () => new Promise<void>(() => {}), 'ac resume timeout'],
  ['is closed', () => Promise.reject(new Error('closed')), 'Error: closed'],
  ['runs but stands still', async () => {}, 'ac stands still'],
])('tells when the audio %s', async (_case, resume, info) => {
  const context = fakeContext(1, 'suspended')
  context.resume.mockImplementation(resume)
  expect(await measured(new AudioClock(context))).toEqual({ code: '0001', info })
})

it('stands still with the audio, and goes on with it', async () => {
  const context = fakeContext(1)
  const clock = new AudioClock(context)
  await measured(clock)
  context.set('interrupted')
  const then = clock.now
  await vi.advanceTimersByTimeAsync(30_000)
  expect(clock.now).toBe(then)
  await clock.start()
  await vi.advanceTimersByTimeAsync(500)
  expect(Math.abs(clock.now - then - 0.5)).toBeLessThan(2 * STEP)
})

it('is not behind the audio clock when the phone sets its time back', async () => {
  const context = fakeContext(1)
  const clock = new AudioClock(context)
  await measured(clock)
  vi.setSystemTime(Date.now() - 90)
  expect(clock.now).toBeGreaterThan(context.exact - 2 * STEP)
})
