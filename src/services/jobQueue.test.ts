/*
 * Checks on fake time when queued jobs start, in what order they run and what a failing one does
 * to the rest. Jobs write to `done` at their start and end, so that one list shows both order and
 * overlap.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

let queue: typeof import('./jobQueue')
const done: string[] = []
const job =
  (name: string, ms = 10) =>
  async () => {
    done.push(`${name} starts`)
    await new Promise((resolve) => setTimeout(resolve, ms))
    done.push(`${name} ends`)
  }

beforeEach(async () => {
  vi.useFakeTimers()
  // The queue keeps its jobs and state in module variables; without a fresh import it would
  // already be started in the later tests.
  vi.resetModules()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  queue = await import('./jobQueue')
  done.length = 0
})
afterEach(() => vi.useRealTimers())

it('holds jobs until the queue is started, then runs them within two seconds', async () => {
  queue.pushAffair(job('a'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(done).toEqual([])
  queue.initBackAffairQueueSystem()
  // The job waits for the first poll at 2000 ms and then takes 10 ms itself.
  await vi.advanceTimersByTimeAsync(2010)
  expect(done).toEqual(['a starts', 'a ends'])
})

it('runs one job at a time in order, however often it is started', async () => {
  queue.initBackAffairQueueSystem()
  queue.pushAffair(job('a', 5000))
  queue.pushAffair(job('b'))
  queue.initBackAffairQueueSystem()
  await vi.advanceTimersByTimeAsync(4000)
  queue.pushAffair(job('c'))
  // Job a ends at 5000 ms, b at 5010 and c at 5020: the running loop takes up waiting jobs at
  // once, also c, which came at 4000, without another poll.
  await vi.advanceTimersByTimeAsync(2000)
  expect(done).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends'])
})

it.each([
  ['rejects', () => Promise.reject(new Error('no'))],
  [
    'throws',
    () => {
      throw new Error('no')
    },
  ],
])('drops a job that %s and goes on', async (_how, failing) => {
  const run = vi.fn(failing)
  queue.initBackAffairQueueSystem()
  queue.pushAffair(run)
  queue.pushAffair(job('b'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(run).toHaveBeenCalledOnce()
  expect(done).toEqual(['b starts', 'b ends'])
})
