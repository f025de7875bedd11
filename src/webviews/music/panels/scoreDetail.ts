/** A take in figures. */
export interface ScoreDetail {
  score: { total: number }
  count: {
    /** Wrong, missing or late. */
    pitchError: number
    /** Right, but out of tune. */
    pitchDeviation: number
    tempoError: number
    tempoNone: number
    /** Bars. */
    section: number
  }
}
