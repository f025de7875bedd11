import type { TakeScore } from '../../../src/engine/judging/takes'

/** What makes a home harder for the judge than an ordinary room. */
export interface Home {
  /** Every fourth note is a rest instead. */
  hasRests?: true
  /** What else sounds, and how many dB softer than the playing. */
  beside?: { sound: 'talk' | 'pupil'; softer: number }
  /** By how many beats the pupil is late all the time. */
  lag?: number
  /** The clicks sound in a headset alone: the phone doesn't hear them, and the pupil hears them as much later. */
  headset?: number
  /** How many times as long as usual everything takes, and by how many dB a second a note dies away. */
  long?: { times: number; dying: number }
  /** How far notes begin and stay too low, in semitones. */
  flat?: { from: number; to: number }
}

export const HOMES: Record<string, Home> = {
  'a quiet home, with rests': { hasRests: true },
  'talk, 20 dB softer': { hasRests: true, beside: { sound: 'talk', softer: 20 } },
  'talk, 15 dB softer': { hasRests: true, beside: { sound: 'talk', softer: 15 } },
  'a pupil behind the wall, 20 dB softer': { hasRests: true, beside: { sound: 'pupil', softer: 20 } },
  'a pupil behind the wall, 15 dB softer': { hasRests: true, beside: { sound: 'pupil', softer: 15 } },
  'a third of a beat late': { lag: 1 / 3 },
  'a headset': { headset: 0.15 },
  'long notes that die away': { long: { times: 3, dying: 30 } },
  'slides up and stays flat': { flat: { from: 0.8, to: 0.25 } },
}

/** A rest wherever nothing is tied to what was there. */
export function withRests(score: TakeScore, isTied: (stepNo: number) => boolean): TakeScore {
  const stepQueue = score.stepQueue.map((step, i) => {
    if (i % 4 < 3 || isTied(step.stepNo) || isTied(step.stepNo + 1)) return step
    return { ...step, notes: [{ ...step.notes[0]!, halfTone: 0 }] }
  })
  return { ...score, stepQueue }
}
