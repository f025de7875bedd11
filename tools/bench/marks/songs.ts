import { sampleScore, type SampleNote } from '../../../src/engine/score/sample'
import type { Chance } from './chance'

/** Degrees of the scale; `'` and `,` are octaves, `_` a quaver, `.` and `-` half a beat and a beat more. */
const SONGS = [
  '1 1 5 5 | 6 6 5- | 4 4 3 3 | 2 2 1- | 5 5 4 4 | 3 3 2- | 5 5 4 4 | 3 3 2- | 1 1 5 5 | 6 6 5- | 4 4 3 3 | 2 2 1-',
  '3 3 4 5 | 5 4 3 2 | 1 1 2 3 | 3. 2_ 2- | 3 3 4 5 | 5 4 3 2 | 1 1 2 3 | 2. 1_ 1- | 2 2 3 1 | 2 3_ 4_ 3 1 | 2 3_ 4_ 3 2 | 1 2 5,-',
  '1 2 3 1 | 1 2 3 1 | 3 4 5- | 3 4 5- | 5_ 6_ 5_ 4_ 3 1 | 5_ 6_ 5_ 4_ 3 1 | 1 5, 1- | 1 5, 1-',
  '3 2 1 2 | 3 3 3- | 2 2 2- | 3 5 5- | 3 2 1 2 | 3 3 3 1 | 2 2 3 2 | 1---',
  '3 3 3- | 3 3 3- | 3 5 1. 2_ | 3--- | 4 4 4. 4_ | 4 3 3 3_ 3_ | 3 2 2 3 | 2- 5- | 3 3 3- | 3 3 3- | 3 5 1. 2_ | 3---',
  "3 3_ 5_ 6_ 1'_ 1'_ 6_ | 5 5_ 6_ 5- | 3 3_ 5_ 6_ 1'_ 1'_ 6_ | 5 5_ 6_ 5- | 5 5 5 3_ 5_ | 6 6 5- | 3 2_ 3_ 5 3_ 2_ | 1 1_ 2_ 1-",
]
const MAJOR = [0, 2, 4, 5, 7, 9, 11]
/** The first degree, as low as a beginner plays it. */
const LOWEST: Record<string, number> = {
  Tuba: 41,
  Contrabass: 40,
  Bassoon: 48,
  Cello: 48,
  Trombone: 50,
  Euphonium: 50,
  Horn: 53,
  Viola: 55,
  Flute: 72,
  Oboe: 72,
}

export function songFor(instrument: string, chance: Chance) {
  const tonic = (LOWEST[instrument] ?? 60) + Math.floor(chance.between(0, 6))
  const noteOf = (sign: string): SampleNote => {
    const count = (mark: string) => sign.split(mark).length - 1
    const pitch = tonic + MAJOR[Number(sign[0]) - 1]! + 12 * (count("'") - count(','))
    return [pitch, (1 + count('-') + 0.5 * count('.') - 0.5 * count('_')) / 4]
  }
  const bars = chance.oneOf(SONGS).split(' | ')
  return sampleScore({ bars: bars.map((bar) => bar.split(' ').map(noteOf)) })
}
