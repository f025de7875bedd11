import { type Step, type StepNote, TICKS_PER_WHOLE_NOTE } from './model'

/** Ticks by which the end of a note may miss the next one, where both were rounded; no note is that short. */
const ROUNDED = 4

/** A chain of ties sounds as its first note. From the end, so that each note already knows what follows it. */
export function joinTies(steps: Step[]) {
  // not always in the next step: the other hand may play meanwhile
  const later = new Map<number, StepNote>()
  for (const step of steps.toReversed())
    for (const note of step.notes) {
      if (note.type !== 'tie') continue
      const next = later.get(note.halfTone)
      later.set(note.halfTone, note)
      const end = note.tick + note.realValue * TICKS_PER_WHOLE_NOTE
      if (!next || Math.abs(next.tick - end) > ROUNDED) continue
      note.playRealValue += next.playRealValue
      next.tiedTo = step
    }
}
