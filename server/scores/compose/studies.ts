import { FORMS, type Piece } from '../../../src/data/catalogue/types'
import type { Instrument } from '../instruments'
import { above, majorTonic, midiOf, type Pitch } from '../pitch'
import { type Bar, fullBar, type Metre, type Note, PHRASE, type Sheet } from '../sheet'
import { atLeast, noteValue } from './rules'

/** What a study practises: steps above the root of each bar's chord, over two groups of notes. The easy ones first. */
const FIGURES = [
  [0, 1, 2, 3, 4, 3, 2, 1], // steps
  [0, 1, 0, -1, 0, 2, 4, 2], // turn
  [0, 0, 2, 2, 4, 4, 2, 2], // repeated notes
  [0, 2, 1, 3, 2, 4, 3, 1], // thirds
  [0, 2, 4, 2, 7, 4, 2, 4], // broken chord
  [0, 7, 4, 7, 2, 7, 4, 7], // octaves
]
/** For bars of three. */
const TRIPLE_FIGURES = [
  [0, 1, 2, 4, 3, 2],
  [0, 1, 0, 2, 3, 2],
  [0, 0, 0, 2, 2, 2],
  [0, 2, 1, 3, 2, 4],
  [0, 2, 4, 7, 4, 2],
  [0, 7, 4, 2, 7, 4],
]
const EASY = 4
/** I, IV, V, I as steps above the tonic. */
const CHORDS = [0, 3, 4, 0]
/** The third phrase is the middle part, and leans on the dominant. */
const MIDDLE_CHORDS = [4, 0, 4, 0]
/** Of advanced players it also asks another octave there: bars, and how many semitones they lie from the one before. */
const CLIMB: Record<number, number> = { 8: 12, 12: -12 }
const chordAt = (bar: number) => (Math.floor(bar / PHRASE) === 2 ? MIDDLE_CHORDS : CHORDS)[bar % PHRASE]!

interface Plan {
  signature: number
  minor: boolean
  metre: Metre
  unit: number
  figure: number[]
  bars: number
  repeats: boolean
}

/** An étude: one figure over the chords of a key, with a long note to breathe at the end of each phrase. */
export function composeStudy(piece: Piece, instrument: Instrument): Sheet {
  const plan = planOf(piece)
  const place = placeIn(instrument, piece.level, plan)
  const bars = Array.from({ length: plan.bars }, (_, bar): Bar => ({
    staves: [place(stepsOf(plan, bar), piece.level > 7 ? (CLIMB[bar] ?? 0) : 0)],
    chord: chordAt(bar),
  }))
  if (plan.repeats) bars[plan.bars / 2 - 1]!.repeat = { end: true }
  return { signature: plan.signature, metre: plan.metre, clefs: [instrument.clef], bars }
}

/** All choices follow from the id. Neighbours in a level differ in every one of them. */
function planOf({ id, level }: Piece): Plan {
  const parts = id.split('-')
  const number = Number(parts.pop()) || 0
  const group = [...parts.join('-')].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  const choose = <T>(from: readonly T[], pace: number, start = group) => from[(start + number * pace) % from.length]!

  const signs = Math.floor(level / 2)
  const signatures = Array.from({ length: 2 * signs + 1 }, (_, i) => i - signs).filter((sharps) => Math.abs(sharps) < 7)
  const unit = noteValue(level)
  const metres: Metre[] = [
    [4, 4],
    [3, 4],
    ...(unit < 1 / 4
      ? ([
          [6, 8],
          [2, 4],
        ] as Metre[])
      : []),
  ]
  // when the easy figures come again, each has another metre
  const metre = choose(metres, 1, group + Math.floor(number / EASY))
  const repeats = number % 3 === 0
  return {
    signature: choose(signatures, 2),
    minor: number % 4 === 3,
    metre,
    unit,
    figure: choose((metre[0] % 3 ? FIGURES : TRIPLE_FIGURES).slice(0, level <= 3 ? EASY : undefined), 1),
    // only whole phrases are repeated
    bars: level <= 3 ? 8 : level <= 7 && !repeats ? 12 : 16,
    repeats,
  }
}

type Step = { step: number; length: number; form: 'major' | 'natural' | 'melodic' }

function stepsOf({ metre, unit, figure, minor, bars }: Plan, bar: number): Step[] {
  const full = fullBar(metre)
  const chord = chordAt(bar)
  const form = !minor ? 'major' : chord === 4 ? 'melodic' : 'natural'
  if (bar === bars - 1) return [{ step: 0, length: full, form }]
  const breath = bar % PHRASE === PHRASE - 1 ? (metre[1] === 8 ? 3 / 8 : full > 1 / 2 ? 1 / 2 : 1 / 4) : 0
  // every second phrase mirrors the first
  const mirrored = Math.floor(bar / PHRASE) % 2 === 1
  // a figure longer than a bar goes on in the next one
  const start = (bar % 2) * (full / unit)
  const steps = Array.from({ length: (full - breath) / unit }, (_, i): Step => {
    const step = figure[(start + i) % figure.length]!
    return { step: chord + (mirrored ? 4 - step : step), length: unit, form }
  })
  return breath ? [...steps, { step: chord, length: breath, form }] : steps
}

/** Writes steps as notes, in the octave that is nearest to what came before and inside the range. */
function placeIn({ high, ...instrument }: Instrument, level: number, { signature, minor }: Plan) {
  const low = level <= 7 ? (instrument.easy ?? instrument.low) : instrument.low
  const major = majorTonic(signature)
  const tonic = atLeast(minor ? above(major, -2, -3) : major, low)
  const ceiling = Math.min(high, low + 24 + 2 * (level - 1))
  let last = midiOf(tonic) + 5

  const pitchAt = ({ step, form }: Step): Pitch => {
    const octave = Math.floor(step / 7)
    const [letters, semitones] = FORMS[form][step - 7 * octave]!
    return above(tonic, letters + 7 * octave, semitones + 12 * octave)
  }
  return (steps: Step[], climb: number): Note[] => {
    const octaves = [-2, -1, 0, 1, 2, 3].map((octave) =>
      steps.map((step) => ({ pitches: [pitchAt({ ...step, step: step.step + 7 * octave })], length: step.length })),
    )
    const inside = octaves.filter((notes) =>
      notes.every(({ pitches: [pitch] }) => within(midiOf(pitch!), low, ceiling)),
    )
    const leap = (notes: Note[]) => Math.abs(midiOf(notes[0]!.pitches[0]!) - last - climb)
    const notes = inside.sort((a, b) => leap(a) - leap(b))[0]!
    last = midiOf(notes.at(-1)!.pitches[0]!)
    return notes
  }
}

const within = (value: number, low: number, high: number) => value >= low && value <= high
