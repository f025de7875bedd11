import { TICKS_PER_WHOLE_NOTE } from '../score/model'
import { firstAfter } from '../score/position'
import type { TakeScore } from './takes'

/** When a step is due, in seconds of the take. */
export interface Span {
  start: number
  end: number
}

/** What somebody left out has no time at all. */
export const isLeftOut = ({ start, end }: Span) => start === end

/** `firstStep`: when the first step is due. */
export function spansOf({ stepQueue, wholeNoteDuration }: TakeScore, firstStep: number): Span[] {
  const starts = stepQueue.map(
    ({ tick }) => firstStep + ((tick - stepQueue[0]!.tick) * wholeNoteDuration) / TICKS_PER_WHOLE_NOTE,
  )
  return stepQueue.map(({ notes }, i) => {
    const start = starts[i]!
    return { start, end: starts[i + 1] ?? start + notes[0]!.realValue * wholeNoteDuration }
  })
}

/**
 * 5.5 is halfway through step 5, and just below 6 is the wait for step 6. Below 0 before the first step, the number of
 * steps after the last.
 */
export function positionAt(spans: Span[], time: number): number {
  const step = firstAfter(spans, time, ({ end }) => end)
  const span = spans[step]
  if (!span) return step
  return step && time < span.start ? step - 0.01 : step + (time - span.start) / (span.end - span.start)
}
