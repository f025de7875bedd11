import { placesOf } from './qualities'

/** Triads and their inversions, by the intervals above the lowest note. */
const CHORDS = {
  大三: '大三 纯五',
  大六: '小三 小六',
  大四六: '纯四 大六',
  小三: '小三 纯五',
  小六: '大三 大六',
  小四六: '纯四 小六',
  减三: '小三 减五',
  减六: '小三 大六',
  减四六: '增四 大六',
  增三: '大三 增五',
  增六: '大三 小六',
  增四六: '减四 小六',
}

export const chord = Object.entries(CHORDS).flatMap(([name, intervals]) => placesOf(name, intervals, name[0]!))
