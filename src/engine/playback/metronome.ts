import { endOf, type PlayMeasure, type Step, TICKS_PER_WHOLE_NOTE } from '../score/model'

export interface Beat {
  tick: number
  strong: boolean
}

/** A bar's end and its last beat meet here but for rounding, where triplets stand before it. */
const SAME_TICK = 0.01

/**
 * Every beat of a piece as it is played. Grace notes come before the first beat. A bar marked `noMetro` silences the
 * rest of the bar before it and its own first beat: the player comes back in when ready.
 */
export function beatsOf(bars: PlayMeasure[], steps: Step[]): Beat[] {
  const played = bars.filter(({ startStep }) => startStep)
  return played.flatMap((bar, i) => {
    const next = played[i + 1]
    const beats = beatsIn(bar, steps)
    return beats.filter(({ strong }) => !(strong ? i && bar.custom?.noMetro : next?.custom?.noMetro))
  })
}

function beatsIn({ startStep, endStep, beatType }: PlayMeasure, steps: Step[]): Beat[] {
  const own = steps.slice(startStep!.stepNo, endStep!.stepNo + 1)
  const first = own.find(({ notes }) => !['grace', 'graceSlash'].includes(notes[0]!.type))
  const beats: Beat[] = []
  if (first)
    for (let { tick } = first; tick < endOf(endStep!) - SAME_TICK; tick += beatType * TICKS_PER_WHOLE_NOTE)
      beats.push({ tick, strong: tick === first.tick })
  return beats
}
