import type { Home, Slip } from './homes'
import type { Asked, Sounding } from './notes'

/** Shorter notes, in seconds, are lost in any room when they are soft. */
const AUDIBLE = 0.25

/** Every second note softly, and short. */
export const softly = (notes: Sounding[], softer = 0): Sounding[] =>
  notes.map((note, i) => (i % 2 && note.length > AUDIBLE ? { ...note, softer, length: 0.6 * note.length } : note))

/** Reads everything wrongly, which it notes on the steps where that makes another note. */
export function misreading(notes: Sounding[], steps: Asked[], reads: Home['reads']): Sounding[] {
  const higher = (by: (pitch: number) => number) =>
    notes.map((note) => ({ ...note, pitch: note.pitch + by(note.pitch) }))
  if (reads === 'another octave') return higher(() => 12)
  if (reads === 'one string') return notes.filter(({ start }, i) => notes[i - 1]?.start !== start)
  for (const step of steps) if (reads && step.pitches.length) step.mistake = 'misread'
  if (reads === 'a semitone higher') return higher(() => 1)
  if (reads !== 'another clef') return notes
  // a third higher, as the scale of the piece goes
  const scale = new Set(steps.flatMap(({ pitches }) => pitches.map((pitch) => pitch % 12)))
  return higher((pitch) => [4, 3].find((by) => scale.has((Math.round(pitch) + by) % 12)) ?? 5)
}

/** Slips and goes on from there. Notes where; what follows is right. */
export function slipping(notes: Sounding[], steps: Asked[], beat: number, { slips, pace = 1 }: Home): Sounding[] {
  const paced = notes.map((note) => ({ ...note, start: pace * note.start, length: pace * note.length }))
  if (!slips) return paced
  const { kind, every = 8, times = Infinity } = slips
  const count = Math.max(1, Math.min(times, Math.floor((steps.length - 1) / every)))
  const places = Array.from({ length: count }, (_, no) =>
    slips.every ? (no + 1) * every : Math.round(((no + 1) * steps.length) / (count + 1)),
  )
  // from the last one on, so that those before are where they were written
  return places
    .filter((step) => step < steps.length)
    .reduceRight((played, step) => slip(kind, played, steps, step, beat), paced)
}

function slip(kind: Slip, notes: Sounding[], steps: Asked[], at: number, beat: number): Sounding[] {
  const step = steps[kind === 'a late start' ? 0 : at]!
  const last = steps[at - 1]!
  const [from, bar] = [step.start, 4 * beat]
  const near = 0.45 * Math.min(last.length, step.length)
  const isAfter = (time: number) => (note: Sounding) => note.start >= time - near
  const before = notes
    .filter((note) => !isAfter(from)(note))
    .map((note) => ({ ...note, length: Math.min(note.length, from - note.start) }))
  const later = (by: number, first = from) => [
    ...before,
    ...notes.filter(isAfter(first)).map((note) => ({ ...note, start: note.start + by })),
  ]
  const lose = (start: number, end = from) => {
    for (const step of steps) if (step.start > start - 0.01 && step.start < end + 0.01) step.mistake = 'lost'
  }
  const leaveOut = (length: number) => {
    lose(from, from + length)
    return later(-length, from + length)
  }
  switch (kind) {
    case 'a note twice':
      lose(last.start)
      return later(last.length, last.start)
    case 'a bar again':
      lose(from - bar)
      return later(bar, from - bar)
    case 'a bar of rest':
      lose(from, from + bar)
      return later(0, from + bar)
    case 'a bar left out':
      return leaveOut(bar)
    case 'a line left out':
      return leaveOut(4 * bar)
    case 'all again':
      lose(0, 0)
      return later(from, 0)
    case 'a late start':
      lose(from)
      return later(2 * beat)
    case 'a beat of hesitation':
      lose(from)
      return later(beat)
    case 'a breath':
      lose(from)
      return later(beat / 2)
  }
}
