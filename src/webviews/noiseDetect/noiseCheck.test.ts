/*
 * Runs NoiseCheck with a player that makes no sound and a made-up microphone. The check helper
 * feeds in one frame after another and moves the fake clock by the same amount, so clicks and
 * hearing keep in step, and returns the tick that was reported. Three bursts a second apart have
 * to pass, while silence, two bursts or uneven ones give undefined.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Frame } from '@/engine/listening/frame'
import { StandAloneMetroPlayer } from '@/engine/clicks/standAloneMetroPlayer'
import { NoiseCheck } from './noiseCheck'

const FRAME = 21.3 // ms
const clicks: number[] = []

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const frame = (time: number, volume: number): Frame => ({ time, frequency: 0, confidence: 0, volume })

function createPlayer() {
  const now = () => performance.now() / 1000
  const click = (_pitch: number, at: number) => void clicks.push(at)
  return new StandAloneMetroPlayer(undefined, { now, click, start: async () => {}, stop: () => {} })
}

/** Runs a check in a room where the microphone hears bursts at those seconds. */
async function check(bursts: number[], player = createPlayer()) {
  clicks.length = 0
  const progress = vi.fn()
  const result = vi.fn()
  const one = new NoiseCheck(player, { progress, result })
  await one.start()
  // Goes past the fifth click at 4 s but ends before the 5 s fallback timer of start, so the
  // result can't come from that timer.
  for (let time = 0; time < 4200; time += FRAME) {
    const isLoud = bursts.some((burst) => time >= 1000 * burst && time < 1000 * burst + 2 * FRAME)
    // The large offset shows that only the time since the first frame counts.
    one.hear(frame(70_000 + time, isLoud ? 60 : 30))
    vi.advanceTimersByTime(FRAME)
  }
  expect(clicks).toHaveLength(5)
  expect(progress.mock.lastCall).toEqual([5])
  expect(result).toHaveBeenCalledOnce()
  return result.mock.lastCall![0] as number | undefined
}

it('passes when three clicks are heard, and tells when the first one was', async () => {
  // 0.3 s at 256 ticks a second is 76.8; 11 ticks are about two frames.
  expect(Math.abs((await check([0.3, 1.3, 2.3]))! - 76.8)).toBeLessThan(11)
})

it.each([
  ['silence', []],
  ['two clicks', [0.3, 1.3]],
  ['other noises', [0.3, 0.9, 2.1]],
])('fails with %s', async (_case, bursts) => expect(await check(bursts)).toBeUndefined())

it('can be tried again', async () => {
  const player = createPlayer()
  expect(await check([], player)).toBeUndefined()
  // The fallback timer of the first check goes off during this one and does nothing, because that
  // check has stopped listening.
  expect(await check([0.3, 1.3, 2.3], player)).toBeDefined()
})

it('hears nothing before it plays', async () => {
  let begin = () => {}
  const player = createPlayer()
  // Held open until begin is called. The bursts below come once a second and must not count before
  // that.
  player.play = () => new Promise<void>((resolve) => (begin = resolve))
  const result = vi.fn()
  const one = new NoiseCheck(player, { progress: () => {}, result })
  const started = one.start()
  for (let time = 0; time < 4000; time += FRAME) one.hear(frame(time, time % 1000 < 2 * FRAME ? 60 : 30))
  expect(result).not.toHaveBeenCalled()
  begin()
  await started
})
