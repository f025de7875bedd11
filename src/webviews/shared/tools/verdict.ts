/** Semitones off the target that still count as in tune. */
const IN_TUNE = 0.04
/** Beyond this the needle stops. */
const CLOSE = 0.5

export const WRONG_NOTE = '偏差较大，是不是演奏了错误音符？'

export const isInTune = (offset: number) => Math.abs(offset) <= IN_TUNE
/** So far off that another note may have been played. */
export const isFarOff = (offset: number) => Math.abs(offset) > CLOSE

/** What the player is told. */
export function getDetectionResult(offset: number): string {
  if (isInTune(offset)) return '调准了'
  if (offset > 0) return offset >= CLOSE ? '太高了' : '高了'
  return offset < -CLOSE ? '太低了' : '低了'
}

export function detectionResultClass(offset: number) {
  if (isInTune(offset)) return 'current-font'
  return isFarOff(offset) ? 'error-font' : 'mid-font'
}
