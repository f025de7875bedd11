import { describe, expect, it } from 'vitest'
import type { Frame } from '../../listening/frame'
import type { StepVerdict } from '../takes'
import { playingIn } from './playing'

const FRAME = 1024 / 48_000
const SECONDS = 12

/** What is heard of a pitch that changes with the time; nothing where there is none. */
const hear = (pitchAt: (time: number) => number | undefined, volume = 60): Frame[] =>
  Array.from({ length: Math.round(SECONDS / FRAME) }, (_, i) => {
    const time = i * FRAME
    const pitch = pitchAt(time)
    if (pitch === undefined) return { time, frequency: 0, confidence: 0, volume: 40 }
    return { time, frequency: 440 * 2 ** ((pitch - 69) / 12), confidence: 0.95, volume }
  })

const note = { accidental: 0, halfTone: 60, realValue: 0.25, no: 0, tick: 300 }
const step = (verdict: Partial<StepVerdict>) => ({ stepNo: 0, tick: 300, notes: [note], ...verdict })
/** The verdicts on twenty notes, of which so many came through and so many were right. */
const judged = (heard: number, right: number) =>
  Array.from({ length: 20 }, (_, i) =>
    step(i < right ? { isCrntNoteShow: true } : i < heard ? { isWrongNoteShow: true } : { isNoteNoShow: true }),
  )

const noteAt = (time: number, length: number) => [60, 64, 62, 67, 65, 59][Math.floor(time / length) % 6]!
/** Says a syllable every third of a second; each falls or rises by some semitones. */
const talk = (time: number) => {
  const [syllable, within] = [Math.floor(3 * time), (3 * time) % 1]
  return within < 0.7 ? 55 + (syllable % 3) + [-7, 5, -4][syllable % 3]! * within : undefined
}
/** Sways by a semitone, slowly. */
const waver = (time: number) => noteAt(time, 1) + 0.5 * Math.sin(2 * Math.PI * 2 * time)
const vibrato = (time: number) => noteAt(time, 1) + 0.5 * Math.sin(2 * Math.PI * 5.5 * time)

describe('who plays is judged, however badly', () => {
  it.each<[string, Parameters<typeof hear>[0], number, number]>([
    ['hardly a right note', (time) => noteAt(time, 0.5), 20, 5],
    ['half of the notes, shortly, and half of them wrong', (t) => (t % 1 < 0.12 ? noteAt(t, 1) : undefined), 10, 5],
    ['three notes at the beginning', (time) => (time < 1.5 ? noteAt(time, 0.5) : undefined), 3, 1],
    ['a bar in which all was wrong', (time) => (time < 3 ? noteAt(time, 0.7) : undefined), 4, 0],
    ['soft notes that waver, a third of them right', waver, 9, 3],
    ['some right notes, while somebody talks', (time) => (time % 2 < 1 ? talk(time) : noteAt(time, 0.5)), 16, 5],
    ['right notes that nobody could hold', talk, 12, 6],
  ])('%s', (_case, pitchAt, heard, right) => {
    expect(playingIn(hear(pitchAt), judged(heard, right))).toBe('played')
  })

  it.each([
    ['nothing but wrong notes, as of another song', hear((time) => noteAt(time, 0.5)), judged(20, 1)],
    ['wrong notes with a wide vibrato', hear(vibrato), judged(18, 1)],
    ['wrong notes that are over at once', hear((t) => (t % 0.2 < 0.08 ? noteAt(t, 0.2) : undefined)), judged(12, 1)],
    ['a few soft notes that waver', hear((time) => (time < 0.8 ? talk(time) : undefined)), judged(2, 0)],
    ['a third of them right by chance', hear(talk), judged(12, 4)],
    ['half of a few right by chance', hear(talk), judged(8, 4)],
    [
      'two wrong notes at a time',
      hear(talk),
      judged(14, 0).map((step) => ({ ...step, notes: [note, note], chord: 'wrong' as const })),
    ],
    ['the only one right by chance', hear((time) => (time < 0.8 ? talk(time) : undefined)), judged(1, 1)],
    [
      'short strokes on a phone that cuts all else away',
      hear((time) => (time % 1 < 0.04 ? 84 : undefined)).map((frame, i) =>
        frame.confidence ? frame : { time: frame.time, frequency: 70 + 9 * (i % 7), confidence: 1, volume: 0 },
      ),
      judged(1, 0),
    ],
  ])('%s, though it may as well be talk', (_case, frames, steps) => {
    expect(playingIn(frames, steps)).toBe('unsure')
  })
})

it.each([
  ['talk', hear(talk), judged(14, 2)],
  ['silence', hear(() => undefined), judged(0, 0)],
  ['a fan that hums', hear((time) => (time % 1 < 0.05 ? 45 : undefined), 42), judged(5, 1)],
])('there is nothing to judge in %s', (_case, frames, steps) => {
  expect(playingIn(frames, steps)).toBe('nobody')
})
