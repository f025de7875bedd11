import { above, majorTonic, type Pitch } from '../pitch'
import { type Bar, barLength, type Clef, fullBar, isNoteValue, type Note, type Sheet } from '../sheet'
import { atLeast } from './rules'

type Interval = [letters: number, semitones: number]
/** Triads above the tonic of the major key that has the same signature; its sixth is the minor tonic. */
const triad = (letters: number, semitones: number, third = 4): Interval[] => [
  [letters, semitones],
  [letters + 2, semitones + third],
  [letters + 4, semitones + 7],
]
const MAJOR = [triad(0, 0), triad(4, 7), triad(3, 5)]
const MINOR = [triad(5, 9, 3), triad(2, 4), triad(4, 7), triad(1, 2, 3), triad(0, 0)]

/** Adds a staff below: in each bar the chord that holds most of the melody. */
export function accompany(sheet: Sheet, { clef, low, level }: { clef: Clef; low: number; level: number }): Sheet {
  const last = sheet.bars.at(-1)!
  const minor = isMinor(sheet)
  const chords = minor ? MINOR : MAJOR
  const key = majorTonic(sheet.signature)
  const pitchesOf = (chord: Interval[]) => {
    const root = atLeast(above(key, ...chord[0]!), low)
    return chord.map(([letters, semitones]) => above(root, letters - chord[0]![0], semitones - chord[0]![1]))
  }
  const chordOf = (bar: Bar) => {
    if (bar === last) return chords[0]!
    const root = bar.chord !== undefined && (bar.chord + (minor ? 5 : 0)) % 7
    return (
      chords.find(([interval]) => interval![0] === root) ?? fitting(bar, chords, (interval) => above(key, ...interval))
    )
  }
  const below = (bar: Bar) => pattern(bar, pitchesOf(chordOf(bar)), sheet, level)
  return {
    ...sheet,
    clefs: [...sheet.clefs, clef],
    bars: sheet.bars.map((bar) => ({ ...bar, staves: [...bar.staves, below(bar)] })),
  }
}

const isSame = (a: Pitch, b: Pitch) => (a.letter - b.letter) % 7 === 0 && a.alter === b.alter

/** A melody in minor ends on the sixth of its signature's major key. */
function isMinor({ signature, bars }: Sheet): boolean {
  const end = bars.at(-1)!.staves[0]!.findLast(({ pitches }) => pitches.length)!.pitches[0]!
  return isSame(end, above(majorTonic(signature), 5, 9))
}

function fitting(bar: Bar, chords: Interval[][], pitchOf: (interval: Interval) => Pitch): Interval[] {
  const notes = bar.staves[0]!
  const held = (chord: Interval[]) => {
    const belongs = (pitch: Pitch) => chord.some((interval) => isSame(pitch, pitchOf(interval)))
    // the first note of a bar is heard most
    return notes.reduce(
      (sum, { pitches, length }, i) => (pitches.some(belongs) ? sum + length * (i ? 1 : 1.5) : sum),
      0,
    )
  }
  return chords.reduce((best, chord) => (held(chord) > held(best) ? chord : best))
}

/** Whole roots at first, then broken chords, then a root and full chords in turn. */
function pattern(bar: Bar, chord: Pitch[], { bars, metre }: Sheet, level: number): Note[] {
  const full = fullBar(metre)
  const length = barLength(bar)
  const [root, third, fifth] = chord as [Pitch, Pitch, Pitch]
  if (length < full) {
    const silent = bar === bars[0]
    if (isNoteValue(length)) return [{ pitches: silent ? [] : [root], length }]
    return bar.staves[0]!.map((note, i) => ({ pitches: silent || i ? [] : [root], length: note.length }))
  }
  if (level <= 3) return [{ pitches: [root], length: full }]
  const triple = metre[1] === 8
  if (level <= 7) {
    const turn = triple ? [root, third, fifth] : [root, fifth, third, fifth]
    return Array.from({ length: full * 8 }, (_, i) => ({ pitches: [turn[i % turn.length]!], length: 1 / 8 }))
  }
  const beats = triple ? full / (3 / 8) : full * 4
  const isStrong = (beat: number) => beat % (beats === 3 ? 3 : 2) === 0
  return Array.from({ length: beats }, (_, i) => ({ pitches: isStrong(i) ? [root] : chord, length: full / beats }))
}
