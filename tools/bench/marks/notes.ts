import type { TakeScore } from '../../../src/engine/judging/takes'
import { TICKS_PER_WHOLE_NOTE } from '../../../src/engine/score/model'

/** In a rest the only one is a note. */
export const MISTAKES = ['wrong', 'left out', 'late', 'early', 'off pitch'] as const

/** A note as a pupil plays it: seconds from the first step, pitches in semitones. */
export interface Sounding {
  start: number
  length: number
  pitch: number
  /** How much lower it begins, and the seconds in which it slides up. */
  slide: { from: number; seconds: number }
  /** By how many dB it is softer than others. */
  softer?: number
}

export interface Asked {
  start: number
  length: number
  /** None for a rest. */
  pitches: number[]
  /** Goes on from the step before. */
  isTied: boolean
  mistake?: (typeof MISTAKES)[number] | 'a note' | 'lost' | 'misread'
}

/** `first`: the tick from which it is counted. */
export function askedOf(
  { stepQueue, wholeNoteDuration }: TakeScore,
  isTied: (stepNo: number) => boolean,
  first = stepQueue[0]!.tick,
): Asked[] {
  const tick = wholeNoteDuration / TICKS_PER_WHOLE_NOTE
  return stepQueue.map(({ tick: at, notes, stepNo }, i) => ({
    start: (at - first) * tick,
    length: notes[0]!.realValue * wholeNoteDuration,
    pitches: notes.map(({ halfTone }) => halfTone).filter(Boolean),
    isTied: i > 0 && isTied(stepNo),
  }))
}
