import type { InstrumentName } from '../../src/data/catalogue/instruments'
import type { Clef } from './sheet'

export interface Instrument {
  clef: Clef
  /** Written MIDI numbers. */
  low: number
  high: number
  /** Where easy music begins, if the notes below are hard to play. */
  easy?: number
  /** For bars that lie high, as printed music has it. */
  highClef?: { clef: Clef; from: number }
  /** Of a keyboard: the lowest root of its chords. */
  leftHand?: number
}

export const INSTRUMENTS: Record<string, Instrument> = {
  Violin: { clef: 'treble', low: 55, high: 93 },
  Viola: { clef: 'alto', low: 48, high: 81, highClef: { clef: 'treble', from: 72 } },
  Cello: { clef: 'bass', low: 36, high: 89, highClef: { clef: 'treble', from: 65 } },
  Contrabass: { clef: 'bass8', low: 28, high: 55 },
  Flute: { clef: 'treble', low: 60, high: 89 },
  Oboe: { clef: 'treble', low: 58, high: 84, easy: 60 },
  Clarinet: { clef: 'treble', low: 52, high: 86 },
  Bassoon: { clef: 'bass', low: 34, high: 67, easy: 41, highClef: { clef: 'tenor', from: 60 } },
  Saxophone: { clef: 'treble', low: 58, high: 89, easy: 60 },
  TenorSaxophone: { clef: 'treble', low: 58, high: 89, easy: 60 },
  Horn: { clef: 'treble', low: 53, high: 79 },
  Trumpet: { clef: 'treble', low: 54, high: 79 },
  Trombone: { clef: 'bass', low: 34, high: 71, easy: 40, highClef: { clef: 'tenor', from: 62 } },
  // written a ninth above its sound
  Euphonium: { clef: 'treble', low: 54, high: 79 },
  Tuba: { clef: 'bass', low: 28, high: 58, easy: 34 },
  ClassicalGuitar: { clef: 'treble', low: 52, high: 81 },
  Piano: { clef: 'treble', low: 60, high: 84, leftHand: 41 },
  Percussion: { clef: 'percussion', low: 60, high: 84 },
} satisfies Record<InstrumentName, Instrument>
