import { above, type Spelled } from '../music'

/** Letters and semitones from the lower note to the upper one. */
const STEPS: Record<string, [letters: number, semitones: number]> = {
  纯一: [0, 0],
  小二: [1, 1],
  大二: [1, 2],
  小三: [2, 3],
  大三: [2, 4],
  减四: [3, 4],
  纯四: [3, 5],
  增四: [3, 6],
  减五: [4, 6],
  纯五: [4, 7],
  增五: [4, 8],
  小六: [5, 8],
  大六: [5, 9],
  小七: [6, 10],
  大七: [6, 11],
  纯八: [7, 12],
}

/** The notes of "大三 纯五" above a lowest one. */
export const stack = (lowest: Spelled, intervals: string) => [
  lowest,
  ...intervals.split(' ').map((name) => above(lowest, ...STEPS[name]!)),
]
