import type { EvaluatedStep } from '../takes'

/** So many notes, and this part of them, have to agree: an ear may be an octave off, too. */
const FEWEST = 4
const MOST = 0.9

/** By how many octaves a whole take is too high, or below 0 too low. */
export function octavesOff(steps: EvaluatedStep[]): number {
  const octaves = steps.flatMap(({ CrntNoteInfo: played, notes: [asked, ...others] }) =>
    played && asked!.halfTone && !others.length ? Math.round((played.avgCent - asked!.halfTone) / 12) : [],
  )
  if (octaves.length < FEWEST) return 0
  const usual = octaves.toSorted((a, b) => a - b)[octaves.length >> 1]!
  return octaves.filter((one) => one === usual).length < MOST * octaves.length ? 0 : usual
}
