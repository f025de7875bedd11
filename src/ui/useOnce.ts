import { pause } from '@/data/pause'

/**
 * A second tap does nothing while the first one's work runs, nor within `ms` from its start. Once that has answered
 * `false`, nothing has come of it and the next tap counts at once.
 */
export function useOnce<A extends unknown[], T>(run: (...args: A) => Promise<T> | T, ms = 0) {
  let isTaken = false
  return async (...args: A): Promise<T | undefined> => {
    if (isTaken) return
    isTaken = true
    const rest = pause(ms)
    let answer: T | undefined
    try {
      return (answer = await run(...args))
    } finally {
      if (ms && answer !== false) void rest.then(() => (isTaken = false))
      else isTaken = false
    }
  }
}
