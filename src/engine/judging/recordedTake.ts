import type { Frame } from '../listening/frame'
import { soundProcGlobal } from './soundProcGlobal'
import { findFirstClick, firstStepAfter, rememberedFirstClick, rememberFirstClick, usualFirstClick } from './firstBeat'
import type { TakeScore } from './takes'

/** Judges a take by the frames of its recording, from shortly before the count-in on. */
export function judgeTake(score: TakeScore, frames: Frame[], tolerance: number, onSilence = () => {}) {
  const evaluator = new soundProcGlobal(score, tolerance)
  const start = frames[0]?.time ?? 0
  evaluator.placeSteps(
    start + firstStepAfter(firstClickIn(frames, score.durationPerBeat, onSilence), score.durationPerBeat),
  )
  for (const frame of frames) evaluator.hear(frame)
  evaluator.judge()
  return evaluator
}

function firstClickIn(frames: Frame[], beat: number, onSilence: () => void): number {
  const found = findFirstClick(frames, beat)
  if (found !== undefined) rememberFirstClick(found, beat)
  const known = found ?? rememberedFirstClick(beat)
  if (known === undefined) onSilence()
  return known ?? usualFirstClick(beat)
}
