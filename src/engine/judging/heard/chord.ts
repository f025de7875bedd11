import { fitOf } from './overtones'
import { middleOf, samePitchClass } from '../pitch'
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

/** `around`: what was heard shortly before and after, too. */
export function verdictOnChord(notes: number[], points: Point[], around: Point[]): ChordVerdict {
  if (points.length < FEWEST) return 'unheard'
  const verdict = verdictOnSound(notes, points, around)
  if (verdict === 'right' || verdict === 'wrong') return verdict
  const other = verdictOnPitches(notes, points)
  // an octave has no overtones of its own, but a clear pitch; a mistake would have been seen
  return verdict && other === 'wrong' ? 'unheard' : other
}

const FRAME = 1024 / 48_000
/** So many frames are looked at at once. */
const MOST = 16
/** Of shorter notes those before and after are heard, too. */
const ENOUGH = 8
/** By how much better than any others the notes have to fit, or others than they. */
const FITS = 0.03
const MISFITS = 0.15

/** Nothing without the sound itself, as while a take is played. */
function verdictOnSound([low, high, ...others]: number[], points: Point[], around: Point[]): ChordVerdict | undefined {
  const frames = Math.min(MOST, points.length)
  const last = points[frames - 1]!
  if (!low || !high || others.length || !last.overtones) return
  const fitAt = ({ overtones }: Point) => fitOf([low, high], overtones!(frames * FRAME))
  const fit = fitAt(last)
  if (fit > FITS) return 'right'
  if (fit > -MISFITS || frames < ENOUGH) return 'unheard'
  // who plays off their time may play the right ones
  const nearby = around.filter((_, i) => i >= frames - 1 && (i - frames + 1) % Math.ceil(frames / 2) === 0)
  return nearby.some((point) => fitAt(point) > FITS) ? 'unheard' : 'wrong'
}

/** The frames alone tell only what both strings have in common. */
function verdictOnPitches(notes: number[], points: Point[]): ChordVerdict {
  const sound = soundOf(notes)
  if (!sound) return 'unheard'
  const pitches = points.flatMap(({ pitch, confidence, isEcho }) => (confidence > SURE && !isEcho ? pitch : []))
  const isOf = (note: number) => (pitch: number) => samePitchClass(Math.round(pitch), note)
  // one string alone is heard as itself
  const own = pitches.filter((pitch) => isOf(sound)(pitch) && pitch < sound + 6)
  if (own.length >= RIGHT * points.length) return 'right'
  const others = pitches.filter((pitch) => ![sound, ...notes].some((note) => isOf(note)(pitch))).sort((a, b) => a - b)
  const steady = others.filter((pitch) => Math.abs(pitch - middleOf(others)!) < 0.5)
  return steady.length >= WRONG * points.length ? 'wrong' : 'unheard'
}
