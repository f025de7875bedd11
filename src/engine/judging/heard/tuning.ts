import type { Frame } from '../../listening/frame'
import { pitchOf } from '../pitch'
import type { TakeScore } from '../takes'

const SURE = 0.85
/** Fewer frames tell nothing, nor do such that lie anywhere between the semitones. */
const FEWEST = 20
const AGREEING = 0.5
/** By how much better the score has to fit somebody whose whole instrument is a semitone off. */
const BETTER = 2

/** How far a keyboard is out of tune, in semitones. Pianos sink, and old ones are kept a semitone low. */
export function tuningIn(frames: Frame[], { stepQueue }: TakeScore): number {
  const heard = frames.flatMap(({ frequency, confidence }) => (confidence > SURE ? pitchOf(frequency) : []))
  const mean = (part: (turn: number) => number) =>
    heard.reduce((sum, pitch) => sum + part(2 * Math.PI * pitch), 0) / heard.length
  const [x, y] = [mean(Math.cos), mean(Math.sin)]
  if (heard.length < FEWEST || Math.hypot(x, y) < AGREEING) return 0
  const off = Math.atan2(y, x) / (2 * Math.PI)

  const asked = Array<number>(12).fill(0)
  for (const { notes } of stepQueue)
    for (const { halfTone, realValue } of notes) if (halfTone) asked[halfTone % 12]! += realValue
  const fit = (by: number) => heard.reduce((sum, pitch) => sum + asked[(Math.round(pitch - by) + 12) % 12]!, 0)
  const best = fit(off - 1) > fit(off + 1) ? off - 1 : off + 1
  return fit(best) > BETTER * fit(off) ? best : off
}

export const retuned = (frames: Frame[], by: number): Frame[] => {
  const tune = (frequency: number) => frequency * 2 ** (-by / 12)
  return frames.map((frame) => ({
    ...frame,
    frequency: tune(frame.frequency),
    others: frame.others?.map(([frequency, confidence]) => [tune(frequency), confidence] as const),
  }))
}
