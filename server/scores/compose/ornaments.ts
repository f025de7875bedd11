import type { Instrument } from '../instruments'
import { alterIn, midiOf, type Pitch } from '../pitch'
import type { Note, Sheet } from '../sheet'

/** What takes the place of a crotchet: steps from its note, and their lengths. */
type Ornament = [step: number, length: number][]
export const MORDENT: Ornament = [
  [0, 1 / 8],
  [1, 1 / 16],
  [0, 1 / 16],
]
export const TURN: Ornament = [0, 1, 0, -1].map((step) => [step, 1 / 16])
const pair = (step: number): Ornament => [
  [0, 1 / 8],
  [step, 1 / 8],
]
const DOTTED: Ornament = [
  [0, 3 / 16],
  [0, 1 / 16],
]
/** What each variation of a theme does with it. */
export const VARIATIONS = [pair(0), pair(1), pair(2), DOTTED, pair(-1), MORDENT, TURN]

/** Plays around the long notes of some bars: the first crotchet of each moves, the rest of it is held. */
export function ornament(
  sheet: Sheet,
  ornaments: Ornament[],
  { low, high }: Instrument,
  isMeant = (_bar: number) => true,
): Sheet {
  const beside = (pitch: Pitch, step: number): Pitch => {
    if (!step) return pitch
    const letter = pitch.letter + step
    const other = { letter, alter: alterIn(sheet.signature, letter) }
    return midiOf(other) < low || midiOf(other) > high ? pitch : other
  }
  const vary = (note: Note, place: number): Note[] => {
    const held = note.length - 1 / 4
    if (held < 0 || note.tie || !note.pitches.length) return [note]
    const moved = ornaments[place % ornaments.length]!.map(([step, length]) => ({
      pitches: note.pitches.map((pitch) => beside(pitch, step)),
      length,
    }))
    return held ? [...moved, { ...note, length: held }] : moved
  }
  const last = sheet.bars.length - 1
  const bars = sheet.bars.map((bar, i) =>
    isMeant(i) && i < last ? { ...bar, staves: bar.staves.map((notes) => notes.flatMap(vary)) } : bar,
  )
  return { ...sheet, bars }
}
