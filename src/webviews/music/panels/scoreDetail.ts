/** A take in figures. */
export interface ScoreDetail {
  score: {
    total: number
    /** What it would have got without a mistake. */
    best: number
  }
  count: {
    /** Wrong, missing or late. */
    pitchError: number
    /** Right, but out of tune. */
    pitchDeviation: number
    /** Bars. */
    section: number
  }
}
