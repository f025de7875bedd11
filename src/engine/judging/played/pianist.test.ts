import { expect, it } from 'vitest'
import type { SampleNote } from '../../score/sample'
import type { KeyEar } from '../heard/keys/keyEar'
import { judgeTake, type PlayedNote } from '../madeTake'
import { EASY, faultsOf, scoreOf, take } from '../spoiltTakes'

/** An ear that hears each key as surely as `likely` says. */
const earFor =
  (played: PlayedNote[], likely: (note: PlayedNote) => number): KeyEar =>
  () => {
    const all = played.map((note) => ({ note: note.pitch, time: note.start, likely: likely(note) }))
    const between = (from: number, to: number) => all.filter(({ time }) => time > from - 0.03 && time < to)
    return {
      likeliest: (note, from, to, around = 0) =>
        between(from, to)
          .filter((strike) => Math.abs(strike.note - note) <= around)
          .reduce((best, strike) => (strike.likely > best.likely ? strike : best), { note, time: from, likely: 0 }),
      all: (notes, enough, from = 0, to = Infinity) =>
        between(from, to).filter((strike) => notes.includes(strike.note) && strike.likely > enough),
    }
  }

/** Two phrases, of which the first ends with a long note and a rest. */
const SONG: SampleNote[] = [
  ...[67, 69, 71, 72].map((pitch): SampleNote => [pitch, 1 / 4]),
  [74, 1 / 2],
  ...[72, 71].map((pitch): SampleNote => [pitch, 1 / 4]),
  [67, 1 / 2],
  [0, 1 / 2],
  ...[64, 65, 67, 69, 71, 72, 74, 76].map((pitch): SampleNote => [pitch, 1 / 4]),
]
const LONG = 4
/** Of the second phrase, among the notes. */
const NEXT = 8

/** Everything from a note on comes later, and the one before is held as long. */
const waitingBefore = (index: number, seconds: number) => (notes: PlayedNote[]) =>
  notes.map((note, i) => ({
    ...note,
    start: note.start + (i >= index ? seconds : 0),
    length: note.length + (i === index - 1 && index !== NEXT ? seconds : 0),
  }))

it.each<[string, (notes: PlayedNote[]) => PlayedNote[], object, (number | undefined)?]>([
  // in steps; at last a note that is hardly heard
  ['lingers on a long note', waitingBefore(LONG + 1, 0.45), {}],
  ['waits after a long note', waitingBefore(LONG + 1, 0.95), { [LONG + 1]: 'off time' }],
  ['takes a breath after a rest', waitingBefore(NEXT, 0.9), {}],
  ['takes one before a note that is hardly heard', waitingBefore(NEXT, 0.9), {}, NEXT],
  [
    'tries another key after a rest',
    (notes) => {
      const later = waitingBefore(NEXT, 0.6)(notes)
      return later.toSpliced(NEXT, 0, { ...notes[NEXT]!, pitch: 62, length: 0.5 })
    },
    { [NEXT + 1]: 'right and wrong' },
  ],
])('a pianist %s', async (_case, spoil, faults, soft) => {
  const written = await scoreOf(SONG, 90)
  const score = { ...written, hasPedal: true as const, otherHand: [{ tick: written.stepQueue[0]!.tick, halfTone: 48 }] }
  let played: PlayedNote[] = []
  const frames = take(score, (notes) => (played = spoil(notes)))
  const ear = earFor(played, (note) => (note === played[soft ?? -1] ? 0.45 : 0.95))
  const marks = faultsOf(judgeTake(score, frames, EASY, undefined, ear).trainScoreInfo.stepQueue)
  expect(marks).toEqual(faults)
})
