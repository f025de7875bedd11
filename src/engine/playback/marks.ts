import type { StepRange } from '../score/passages'
import type { Dots, ScoreOverlay } from './overlay'

/** What the player shows over the score. It is told a hundred times a second, and draws only what changed. */
export class Marks {
  private step = -1
  private dots?: Dots & { step: number }

  constructor(private overlay: ScoreOverlay) {}

  placeCursor(step: number) {
    this.step = step
    this.overlay.drawStepIdxCursor(step)
  }

  /** Puts the cursor on a step and turns to its page. */
  goTo(step: number) {
    this.placeCursor(step)
    this.overlay.scrollScore(step)
  }

  follow(progress: number, isSmooth: boolean) {
    const step = Math.floor(progress)
    if (step !== this.step) this.goTo(step)
    if (isSmooth) this.overlay.drawStepIdxCursor(progress)
  }

  showDots(step: number, dots: Dots) {
    if (this.dots?.step === step && this.dots.now === dots.now) return
    this.dots = { step, ...dots }
    this.overlay.drawCountDown(step, dots)
  }

  clearDots() {
    if (this.dots?.now) this.showDots(this.dots.step, { ...this.dots, now: 0 })
  }

  showRange({ start = -1, end = -1 }: Partial<StepRange>) {
    if (start < 0) this.overlay.hideMark('startMeasure')
    else this.overlay.drawStartMeasureMarkByStepIdx(start)
    if (end < 0) {
      this.overlay.hideMark('endMeasure')
      this.overlay.clearSectionShadow()
    } else {
      this.overlay.drawEndMeasureMarkByStepIdx(end)
      this.overlay.drawSectionShadowByStepIdx(start, end)
    }
  }
}
