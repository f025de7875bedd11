import type { Instrument } from './types'

/** In the order in which the wizard shows them. */
const INSTRUMENTS = [
  ['小提琴', 'Violin'],
  ['大提琴', 'Cello'],
  ['中提琴', 'Viola'],
  ['低音提琴', 'Contrabass'],
  ['单簧管', 'Clarinet'],
  ['双簧管', 'Oboe'],
  ['长笛', 'Flute'],
  ['大管', 'Bassoon'],
  ['萨克斯', 'Saxophone'],
  ['次中音萨克斯', 'TenorSaxophone'],
  ['圆号', 'Horn'],
  ['小号', 'Trumpet'],
  ['长号', 'Trombone'],
  ['次中音号/上低音号', 'Euphonium'],
  ['大号', 'Tuba'],
  ['钢琴', 'Piano'],
  ['打击乐', 'Percussion'],
  ['古典吉他', 'ClassicalGuitar'],
] as const

/** Begins every score id. Tables with a row for each instrument are records of it, so that none is forgotten. */
export type InstrumentName = (typeof INSTRUMENTS)[number][1]

export const musicTotal: Instrument[] = INSTRUMENTS.map(([name, engName]) => ({
  name,
  engName,
  capName: engName.toUpperCase(),
  version: '1',
  disableFlag: '1',
  existHP: engName === 'Trombone' ? '1' : '0',
}))
