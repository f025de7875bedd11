import { type Step, TICKS_PER_WHOLE_NOTE } from '../score/model'

export interface CountIn {
  /** Whole bars, at least four beats. */
  total: number
  /** Beats of a bar. */
  beats: number
  /** Ticks of a beat. */
  beat: number
}

/** Silence before the first beat, so that it isn't late. */
export const LEAD_BEATS = 0.5
/** How many beats before the first note a recording can be sure to hear; it begins half a beat earlier. */
export const RECORDED_BEATS = 3

export function countInTo(step: Step): CountIn {
  const { beats, beatType } = step.notes[0]!.currentPlayMeasure
  return { total: beats * Math.ceil(4 / beats), beats, beat: beatType * TICKS_PER_WHOLE_NOTE }
}

/** Of `total` beats that lead to a tick, those still to come. */
export const beatsLeft = (tick: number, to: number, beat: number, total: number) =>
  Math.min(total, Math.max(0, Math.ceil((to - tick) / beat) - 1))

interface Hooks {
  /** Shows how many beats are to come. */
  show(left: number): void
  /** Called once, when a recording is to begin. */
  onRecord(tick: number): void
}

/** A count-in while it runs. */
export class Counting {
  /** Resolves when the step is due. */
  readonly over: Promise<void>
  private settle!: { resolve: () => void; reject: (reason: { code: '0001'; info: string }) => void }
  private recordTick: number

  constructor(
    private step: Step,
    private countIn: CountIn,
    private hooks: Hooks,
  ) {
    this.over = new Promise((resolve, reject) => (this.settle = { resolve, reject }))
    this.recordTick = step.tick - (RECORDED_BEATS + 0.5) * countIn.beat
    hooks.show(countIn.total)
  }

  /** Tells whether the step is due. */
  reach(tick: number): boolean {
    this.hooks.show(beatsLeft(tick, this.step.tick, this.countIn.beat, this.countIn.total))
    if (tick >= this.recordTick) {
      this.hooks.onRecord(this.recordTick)
      this.recordTick = Infinity
    }
    if (tick < this.step.tick) return false
    this.settle.resolve()
    return true
  }

  cancel(info: string) {
    this.settle.reject({ code: '0001', info })
  }
}
