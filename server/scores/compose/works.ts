import type { Piece } from '../../../src/data/catalogue/types'
import type { Instrument } from '../instruments'
import { type Melody, melodyOf } from '../melodies'
import { above, majorTonic, midiOf } from '../pitch'
import { type Bar, barLength, fullBar, PHRASE, type Sheet } from '../sheet'
import { MORDENT, ornament, TURN, VARIATIONS } from './ornaments'

type Work = Pick<Piece, 'melody' | 'level' | 'variation'>

const SIGNATURES = [0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5, 6]

/** A melody, moved as a whole to the easiest key that keeps it in the lowest two octaves. */
export function composeWork({ melody: name = '', level, variation }: Work, instrument: Instrument): Sheet {
  const melody = melodyOf(name)!
  const { signature, letters, semitones } = bestMove(melody, instrument)
  const bars = melody.bars.map((bar) => move(bar, letters, semitones))
  const sheet = { signature, metre: melody.metre, clefs: [instrument.clef], bars }
  if (variation) return ornament(sheet, [VARIATIONS[(variation - 1) % VARIATIONS.length]!], instrument)
  // a drum has nothing but its rhythm to be hard with
  const skill = instrument.clef === 'percussion' ? level + 4 : level
  if (skill < 6) return sheet
  const pickup = barLength(bars[0]!) < fullBar(melody.metre) ? 1 : 0
  const inSecondPhrase = (bar: number) => Math.floor((bar - pickup) / PHRASE) % 2 === 1
  return ornament(sheet, skill < 8 ? [MORDENT] : [TURN, MORDENT], instrument, inSecondPhrase)
}

function bestMove(melody: Melody, { high, ...instrument }: Instrument) {
  const low = instrument.easy ?? instrument.low
  const heights = melody.bars.flatMap(({ staves: [notes] }) => notes!.flatMap(({ pitches }) => pitches.map(midiOf)))
  const [lowest, highest] = [Math.min(...heights), Math.max(...heights)]
  const ceiling = Math.min(high, low + 24)
  const offCentre = (semitones: number) => Math.abs((lowest + highest) / 2 + semitones - (low + ceiling) / 2)
  const from = majorTonic(melody.signature)

  for (const signature of SIGNATURES) {
    const to = majorTonic(signature)
    const moves = [-3, -2, -1, 0, 1, 2].map((octave) => ({
      signature,
      letters: to.letter - from.letter + 7 * octave,
      semitones: midiOf(to) - midiOf(from) + 12 * octave,
    }))
    const inside = moves.filter(({ semitones }) => lowest + semitones >= low && highest + semitones <= ceiling)
    const best = inside.sort((a, b) => offCentre(a.semitones) - offCentre(b.semitones))[0]
    if (best) return best
  }
  throw new Error('the melody is wider than the range')
}

const move = (bar: Bar, letters: number, semitones: number): Bar => ({
  ...bar,
  staves: bar.staves.map((notes) =>
    notes.map((note) => ({ ...note, pitches: note.pitches.map((pitch) => above(pitch, letters, semitones)) })),
  ),
})
