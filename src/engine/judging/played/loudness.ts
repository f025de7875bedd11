import { middleOf } from '../pitch'
import type { NoteEvent } from '../takes'

/** Steps to either side whose notes tell how loud somebody plays there: pieces have loud and soft passages. */
const NEARBY = 4
/**
 * What is so many dB softer than the notes around it comes from somebody else: talk in the room, a pupil behind the wall.
 * Talk that is 15 dB softer on the whole has syllables that are 10. In place of a note more is let through: a wrong one may
 * be struck timidly, and without any the step would be missing.
 */
const SOFTER = { inNote: 14, inRest: 10 }

/** Tells how loud a sound must be in a step to be the player's own. `played` is what was played rightly for each step. */
export function softestOwn(played: NoteEvent[][]): (step: number, isRest: boolean) => number {
  return (step, isRest) => {
    const around = played.slice(Math.max(0, step - NEARBY), step + NEARBY + 1).flat()
    const usual = volumeOf(around) ?? volumeOf(played.flat()) ?? 0
    return usual - (isRest ? SOFTER.inRest : SOFTER.inNote)
  }
}

const volumeOf = (events: NoteEvent[]) => middleOf(events.map(({ volume }) => volume).sort((a, b) => a - b))
