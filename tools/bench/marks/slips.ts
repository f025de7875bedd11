import type { Repeat } from '../../../src/engine/score/repeats'
import type { Chance } from './chance'
import type { Home, Slip } from './homes'
import type { Asked, Sounding } from './notes'

/** Shorter notes, in seconds, are lost in any room when they are soft. */
const AUDIBLE = 0.25

/** Seconds by which a note may come before its time. */
const EARLY = 0.1

/** Seconds in which there is room for another note. */
const LONG = 0.8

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

/** Plays everything once, and loses the steps that come again. */
export function withoutRepeats(notes: Sounding[], steps: Asked[], repeats: Repeat[]): Sounding[] {
  const longest = repeats.toSorted((a, b) => a.from - b.from || b.to - a.to)
  const apart = longest.filter(({ from }, i) => !longest.slice(0, i).some((other) => other.to > from))
  return apart.reduceRight((played, { from, to }) => {
    for (const step of steps.slice(from, to)) step.mistake = 'lost'
    const [start, end] = [steps[from]!.start - EARLY, (steps[to]?.start ?? Infinity) - EARLY]
    const before = played.filter((note) => note.start < start)
    const after = played.filter((note) => note.start >= end)
    return [...before, ...after.map((note) => ({ ...note, start: note.start - end + start }))]
  }, notes)
}

/** What beginners do, who stumble again and again. */
const STUMBLES = ['a note twice', 'a correction', 'a hesitation', 'a breath', 'some notes again'] as const

/** Slips and goes on from there. Notes where; what follows is right. */
export function slipping(
  notes: Sounding[],
  steps: Asked[],
  beat: number,
  { slips, pace = 1 }: Home,
  chance: Chance,
): Sounding[] {
  // from the last one on, so that those before are where they were written
  const played = placesOf(slips, steps.length, chance).reduceRight((played, step) => {
    const kind = slips!.kind === 'stumbles' ? chance.oneOf(STUMBLES) : slips!.kind
    return slip(kind, played, steps, step, beat, chance)
  }, notes)
  return played.map((note) => ({ ...note, start: pace * note.start, length: pace * note.length }))
}

/** The steps before which somebody slips. */
function placesOf(slips: Home['slips'], length: number, chance: Chance): number[] {
  if (!slips) return []
  const { kind, every, times = 1, place } = slips
  const count = every ? Math.floor((length - 1) / every) : times
  const placeOf = (no: number) => {
    if (place) return place * length
    if (!every) return ((no + 1) * length) / (count + 1)
    return (kind === 'stumbles' ? no + chance.between(0.2, 1) : no + 1) * every
  }
  return Array.from({ length: count }, (_, no) => Math.round(placeOf(no))).filter((step) => step > 0 && step < length)
}

function slip(
  kind: Exclude<Slip, 'stumbles'>,
  notes: Sounding[],
  steps: Asked[],
  at: number,
  beat: number,
  chance: Chance,
): Sounding[] {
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
    case 'a correction': {
      const wrong = before.at(-1)
      if (!wrong || wrong.start < last.start - near || last.mistake) return notes
      last.mistake = 'wrong'
      const by = chance.oneOf([-2, -1, 1, 2])
      return later(last.length, last.start).map((note) =>
        note === wrong ? { ...wrong, pitch: wrong.pitch + by } : note,
      )
    }
    case 'some notes again': {
      const { start } = steps[Math.max(0, at - Math.ceil(chance.between(1, 6)))]!
      lose(start, start)
      lose(from)
      return later(from - start, start)
    }
    case 'a hard bar':
      lose(from + 0.02, from + bar)
      return notes.map((note) => {
        const within = Math.max(0, Math.min(bar, note.start - from))
        const isWithin = isAfter(from)(note) && note.start < from + bar - near
        return { ...note, start: note.start + 0.6 * within, length: (isWithin ? 1.6 : 1) * note.length }
      })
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
    case 'another note in a long one': {
      const long = notes.find((note) => Math.abs(note.start - from) < near && note.length > 2 * beat - 0.3)
      if (!long || step.length < LONG || step.pitches.length > 1 || step.mistake) return notes
      step.mistake = 'wrong'
      const half = long.length / 2
      const other = {
        ...long,
        start: long.start + half,
        length: half,
        pitch: long.pitch + chance.oneOf([-5, -4, -3, -2, -1, 1, 2, 3, 4, 5]),
      }
      return notes.flatMap((note) => (note === long ? [{ ...long, length: half }, other] : note))
    }
    case 'a late start':
      lose(from)
      return later(2 * beat)
    case 'a hesitation':
      lose(from)
      return later(chance.between(0.4, 2.5) * beat)
    case 'a beat of hesitation':
      lose(from)
      return later(beat)
    case 'a breath':
      lose(from)
      return later(beat / 2)
  }
}
