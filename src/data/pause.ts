const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
let passing = wait

/** Resolves after so many ms. */
export const pause = (ms: number) => passing(ms)

/** For tests, where nobody has to wait; without a word it is as before. */
export function passPauses(by = wait) {
  passing = by
}
