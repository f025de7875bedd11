import type { Span } from './axis'
import { samePitchClass } from './pitch'
import type { NoteEvent } from './takes'

/** Tried as parts of what is allowed. */
const TRIED = [0.25, 0.5, 0.75, 1]
/** How much better than on time it must fit: one late note among others in time proves nothing. */
const CLEARLY = 1.1

export const later = (spans: Span[], lag: number): Span[] =>
  lag ? spans.map(({ start, end }) => ({ start: start + lag, end: end + lag })) : spans

/**
 * By how many seconds somebody plays late all the time, as with a headset whose delay the phone doesn't know, up to the
 * `margin` that is allowed.
 */
export function lagOf(events: NoteEvent[], spans: Span[], notes: { note: number }[], margin: number): number {
  const fit = (lag: number) => fitOf(events, spans, notes, lag)
  let best = { lag: 0, fit: CLEARLY * fit(0) }
  for (const part of TRIED) {
    const tried = { lag: part * margin, fit: fit(part * margin) }
    if (tried.fit > best.fit) best = tried
  }
  return best.lag
}

/** The seconds in which the right note sounds. */
function fitOf(events: NoteEvent[], spans: Span[], notes: { note: number }[], lag: number): number {
  let [seconds, step] = [0, 0]
  for (const { notePitch, startTime, endTime } of events) {
    if (notePitch <= 0) continue
    const [from, to] = [startTime - lag, endTime - lag]
    while (step < spans.length && spans[step]!.end <= from) step++
    for (let i = step; i < spans.length && spans[i]!.start < to; i++) {
      const { start, end } = spans[i]!
      if (samePitchClass(notePitch, notes[i]!.note)) seconds += Math.min(to, end) - Math.max(from, start)
    }
  }
  return seconds
}
