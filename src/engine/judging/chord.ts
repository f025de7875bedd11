import { middleOf, samePitchClass } from './pitch'
import type { Point } from './sound'

/** Of two notes at once, by the semitones between them: in how many periods of the lower one both come round. */
const PERIODS: Record<number, number> = { 3: 5, 4: 4, 5: 3, 7: 2, 8: 5, 9: 3, 12: 1 }

/** What several notes at once sound like: one far below, of which two are overtones; nothing where no ear hears one. */
export function soundOf(notes: number[]): number | undefined {
  const [low, high, ...others] = notes.toSorted((a, b) => a - b)
  const periods = high && PERIODS[high - low!]
  return periods && !others.length ? Math.round(low! - 12 * Math.log2(periods)) : undefined
}

const SURE = 0.85
/** Parts of the frames that agree. */
const RIGHT = 0.5
const WRONG = 0.7
/** Fewer frames tell nothing. */
const FEWEST = 3

/** "unheard": there was a sound, but not one that tells whether these notes were played. */
export type ChordVerdict = 'right' | 'wrong' | 'unheard'

export function verdictOnChord(notes: number[], points: Point[]): ChordVerdict {
  const sound = soundOf(notes)
  if (!sound || points.length < FEWEST) return 'unheard'
  const pitches = points.flatMap(({ pitch, confidence, isEcho }) => (confidence > SURE && !isEcho ? pitch : []))
  const isOf = (note: number) => (pitch: number) => samePitchClass(Math.round(pitch), note)
  // one string alone is heard as itself
  const own = pitches.filter((pitch) => isOf(sound)(pitch) && pitch < sound + 6)
  if (own.length >= RIGHT * points.length) return 'right'
  const others = pitches.filter((pitch) => ![sound, ...notes].some((note) => isOf(note)(pitch))).sort((a, b) => a - b)
  const steady = others.filter((pitch) => Math.abs(pitch - middleOf(others)!) < 0.5)
  return steady.length >= WRONG * points.length ? 'wrong' : 'unheard'
}
