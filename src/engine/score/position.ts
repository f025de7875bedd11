import { endOf, type Step } from './model'

/** The first one with a higher value, their number when there is none. They are in the order of their values. */
export function firstAfter<T>(all: T[], value: number, valueOf: (one: T) => number): number {
  let [low, high] = [0, all.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (valueOf(all[middle]!) > value) high = middle
    else low = middle + 1
  }
  return low
}

export const stepAfter = (steps: Step[], tick: number) => firstAfter(steps, tick, (step) => step.tick)

/** 5.5 is halfway from step 5 to step 6; -1 is before the first. */
export function progressAt(steps: Step[], tick: number): number {
  const next = stepAfter(steps, tick)
  const step = steps[next - 1]
  if (!step) return -1
  const end = steps[next]?.tick ?? endOf(step)
  return next - 1 + Math.min(1, (tick - step.tick) / (end - step.tick))
}
