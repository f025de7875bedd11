import { endOf, type Step } from '../score/model'
import { type CountIn, LEAD_BEATS } from './counting'
import type { Beat } from './metronome'

/** A click or a step. */
type Due = { tick: number; strong: boolean; countsIn?: boolean } | { tick: number; step: Step }

export interface Plan {
  start: number
  end: number
  /** In order of time, a click before the step that it meets. */
  due: Due[]
}

export interface Passage {
  from: number
  /** The last step; nothing sounds after it. */
  to: number
  countIn?: CountIn
}

export function planPassage(steps: Step[], beats: Beat[], { from, to, countIn }: Passage): Plan {
  const first = steps[from]!.tick
  const end = endOf(steps[to]!)
  const clicks = countIn ? clicksTo(first, countIn) : []
  // the count-in ends on the first step, wherever in its bar that stands
  const during = beats.filter(({ tick }) => (countIn ? tick > first : tick >= first) && tick < end)
  const notes = steps.slice(from, to + 1).map((step) => ({ tick: step.tick, step }))
  return {
    start: countIn ? first - (countIn.total + LEAD_BEATS) * countIn.beat : first,
    end,
    due: [...clicks, ...during, ...notes].sort((a, b) => a.tick - b.tick),
  }
}

/** Counted back from the first step, which is a strong beat itself. */
function clicksTo(first: number, { total, beats, beat }: CountIn): Due[] {
  return Array.from({ length: total + 1 }, (_, i) => {
    const before = total - i
    return { tick: first - before * beat, strong: before % beats === 0, countsIn: true }
  })
}
