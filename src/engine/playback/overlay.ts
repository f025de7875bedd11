import type { LinkedScore } from '../score/model'

/** Beats still to come: `now` of `total` dots, the last `restCount` in another colour. */
export interface Dots {
  total: number
  now: number
  restCount: number
}

/**
 * The layer over the picture of the score, as the score player uses it. Steps may carry a fraction: 3.5 is halfway from
 * step 3 to step 4.
 */
export interface ScoreOverlay {
  /** Called with the step that the user taps. */
  coverClickCb?: (step: number) => void
  /** Builds the layer anew, without any marks. */
  initParentCanvas(): void
  drawStepIdxCursor(step: number): void
  scrollScore(step: number): void
  drawStartMeasureMarkByStepIdx(step: number): void
  drawEndMeasureMarkByStepIdx(step: number): void
  drawSectionShadowByStepIdx(first: number, last: number): void
  clearSectionShadow(): void
  hideMark(mark: 'startMeasure' | 'endMeasure'): void
  /** Before a step. */
  drawCountDown(step: number, dots: Dots): void
}

export type MakeOverlay<O extends ScoreOverlay = ScoreOverlay> = (score: LinkedScore) => O
