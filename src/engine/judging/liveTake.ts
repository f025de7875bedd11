import type { Frame } from '../listening/frame'
import { type Report, soundProcGlobal } from './soundProcGlobal'
import { firstStepAfter, rememberedFirstClick, rememberFirstClick } from './firstBeat'
import type { TakeScore } from './takes'

interface Hooks {
  /** While the steps are judged as they are played. */
  onVerdict?: (report: Report) => void
  /** No count-in was heard, neither in this take nor in one before. */
  onSilence: () => void
}

/** A take while it is played. */
export class LiveTake {
  readonly evaluator: soundProcGlobal
  private startedAt?: number
  private isOver = false

  constructor(
    private score: TakeScore,
    tolerance: number,
    private hooks: Hooks,
  ) {
    this.evaluator = new soundProcGlobal(score, tolerance)
  }

  /** Takes a frame with its time in ms. */
  hear(frame: Frame) {
    const { evaluator, hooks } = this
    const now = frame.time / 1000
    this.startedAt ??= now
    const time = now - this.startedAt
    const isPlaced = evaluator.firstMetronomeTime >= 0
    if (this.isOver || (isPlaced && !hooks.onVerdict)) return

    evaluator.soundProc_do_realtime({ ...frame, time }, (report) => {
      if (report.resultType === 'findMetronome') this.onClick(report.reportTime)
      else hooks.onVerdict?.(report)
    })
    if (evaluator.hasNoCountIn) this.onNoClick()
  }

  private onClick(thirdClick: number) {
    const beat = this.score.durationPerBeat
    const firstClick = thirdClick - 2 * beat
    rememberFirstClick(firstClick, beat)
    this.evaluator.placeSteps(firstStepAfter(firstClick, beat))
  }

  private onNoClick() {
    const beat = this.score.durationPerBeat
    const firstClick = rememberedFirstClick(beat)
    if (firstClick === undefined) {
      this.isOver = true
      return this.hooks.onSilence()
    }
    this.evaluator.firstMetronomeTime = firstClick + 2 * beat
    this.evaluator.placeSteps(firstStepAfter(firstClick, beat))
  }
}
