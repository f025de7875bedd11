import type { Step } from './model'

/** A chain of ties sounds as its first note. From the end, so that each note already knows what follows it. */
export function joinTies(steps: Step[]) {
  for (let i = steps.length - 1; i > 0; i--)
    for (const note of steps[i]!.notes) {
      if (note.type !== 'tie') continue
      const before = steps[i - 1]!.notes.find(({ type, halfTone }) => type === 'tie' && halfTone === note.halfTone)
      if (!before) continue
      before.playRealValue += note.playRealValue
      note.isTied = true
    }
}
