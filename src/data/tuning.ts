export interface TunerInstrument {
  /** The instrument's English name; the first row, "common", serves every name that has no row. */
  tone: string
  /** From a written note to the sounding one, in semitones. */
  midiConvert: number
  /** What the tuner offers, as sounding notes. */
  tunerHalfTone: number[]
  volumeDetail: { metro: number; instrument: number }
}

export const TUNER_INSTRUMENTS: TunerInstrument[] = (
  [
    ['common', 0, [69], 1, 10],
    ['Trombone', 0, [58, 70], 10, 10],
    ['Violin', 0, [55, 62, 69, 76], 5, 10],
    ['Cello', 0, [36, 43, 50, 57], 5, 20],
    ['Clarinet', -2, [69], 10, 10],
    ['Saxophone', -9, [69], 10, 10],
    ['TenorSaxophone', -14, [69], 10, 10],
    ['Trumpet', -2, [69], 10, 10],
    ['Horn', -7, [69], 10, 10],
    ['Euphonium', -14, [69], 10, 10],
    ['Bassoon', 0, [69], 10, 10],
    ['Flute', 0, [69], 10, 10],
    ['Oboe', 0, [69], 10, 10],
    ['Piano', 0, [69], 8, 0],
    ['Percussion', 0, [69], 8, 3],
    ['ClassicalGuitar', -12, [52, 57, 62, 67, 71, 76], 8, 0],
    ['FolkGuitar', 0, [40, 45, 50, 55, 59, 64], 8, 0],
    ['Erhu', -12, [62, 69], 8, 0],
  ] as [string, number, number[], number, number][]
).map(([tone, midiConvert, tunerHalfTone, metro, instrument]) => ({
  tone,
  midiConvert,
  tunerHalfTone,
  volumeDetail: { metro, instrument },
}))
