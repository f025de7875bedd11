import type { Form, Piece } from '../../../src/data/catalogue/types'
import type { Instrument } from '../instruments'
import { above, majorSignature, midiOf, type Pitch, pitchOf } from '../pitch'
import { type Bar, fullBar, isNoteValue, type Metre, type Note, type Sheet } from '../sheet'
import { atLeast, noteValue, toBars } from './rules'
import { chordOf, type Ladders, moving, scaleOf, upAndDown } from './runs'

/** Fifths between the tonic's major signature and the form's own; none are written with signs only. */
const SIGNATURES: Partial<Record<Form, number>> = {
  major: 0,
  natural: -3,
  harmonic: -3,
  melodic: -3,
  gong: 0,
  shang: -2,
  jue: -4,
  zhi: -1,
  yu: -3,
  dominant7: 0,
  diminished7: -3,
}
/** Seventh chords belong to their key: they stand on its fifth and on its leading note. */
const ROOTS: Partial<Record<Form, [letters: number, semitones: number]>> = { dominant7: [4, 7], diminished7: [-1, -1] }
const METRE: Metre = [4, 4]

/** Scales and arpeggios: from a low tonic up and down again. */
export function composeScale(piece: Piece, instrument: Instrument): Sheet {
  const { key = 'C', form = 'major', kind, stops = 1, figures = [[0]], moves } = piece
  const tonic = pitchOf(key)
  const root = above(tonic, ...(ROOTS[form] ?? [0, 0]))
  const { start, octaves } = placeOf(root, piece.octaves ?? octavesAt(piece.level), STOP_SEMITONES[stops]!, instrument)

  const play = (ladders: Ladders) =>
    figures.flatMap((figure) => {
      const run = moves
        ? moving(start, ladders, figure, moves)
        : upAndDown(start, ladders, { octaves, figure, stop: stops - 1, high: instrument.high })
      return barsOf(run, piece.level, instrument)
    })
  const signature = form in SIGNATURES && !moves ? majorSignature(tonic) + SIGNATURES[form]! : 0
  return {
    signature: Math.abs(signature) > 7 ? 0 : signature,
    metre: METRE,
    clefs: [instrument.clef],
    bars: [
      ...(kind === 'arpeggio' ? [] : play(scaleOf(form, start))),
      ...(kind === 'scale' ? [] : play(chordOf(form))),
    ],
  }
}

const STOP_SEMITONES: Record<number, number> = { 1: 0, 3: 4, 6: 9, 8: 12 }
const octavesAt = (level: number) => (level <= 2 ? 1 : level <= 7 ? 2 : 4)

/** Begins where playing is easy, if that leaves room for all octaves; else as low as the instrument goes. */
function placeOf(root: Pitch, wanted: number, stop: number, { low, high, easy = low }: Instrument) {
  const from = (lowest: number) => {
    // both notes of a double stop need a string of their own
    const start = atLeast(root, lowest + (stop ? Math.max(0, 7 - stop) : 0))
    const room = Math.floor((high - stop - midiOf(start)) / 12)
    return { start, octaves: Math.max(1, Math.min(room, wanted)) }
  }
  const place = from(easy)
  return place.octaves === wanted ? place : from(low)
}

/** Semitones above the start of the second clef's bars where the first one is no help any more. */
const TOO_HIGH = 10
/** Letters between the lowest and the highest note that one clef holds. */
const REGISTER = 12

/** Even notes; the last one fills its bar. Those that climb into a second clef are so long that no bar needs both. */
function barsOf(run: Pitch[][], level: number, { highClef }: Instrument): Bar[] {
  const full = fullBar(METRE)
  const rest = (unit: number) => full - (((run.length - 1) * unit) % full)
  const barsWith = (unit: number) => {
    const notes = run.map((pitches, i): Note => ({ pitches, length: i < run.length - 1 ? unit : rest(unit) }))
    return toBars(notes, METRE)
  }
  const isHigh = highClef && run.some((pitches) => midiOf(pitches[0]!) >= highClef.from + TOO_HIGH)
  const needsBoth = (bar: Bar) => {
    const letters = bar.staves[0]!.map(({ pitches }) => pitches[0]!.letter)
    return Math.max(...letters) - Math.min(...letters) > REGISTER
  }
  let unit = noteValue(level)
  while (!isNoteValue(rest(unit)) || rest(unit) < 1 / 4 || (isHigh && barsWith(unit).some(needsBoth))) unit *= 2
  return barsWith(unit)
}
