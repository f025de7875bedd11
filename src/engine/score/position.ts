import { endOf, type Step } from './model'

/** The first step after a tick, their number when there is none. */
export function stepAfter(steps: Step[], tick: number): number {
  let [low, high] = [0, steps.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (steps[middle]!.tick > tick) high = middle
    else low = middle + 1
  }
  return low
}

/** 5.5 is halfway from step 5 to step 6; -1 is before the first. */
export function progressAt(steps: Step[], tick: number): number {
  const next = stepAfter(steps, tick)
  const step = steps[next - 1]
  if (!step) return -1
  const end = steps[next]?.tick ?? endOf(step)
  return next - 1 + Math.min(1, (tick - step.tick) / (end - step.tick))
}
