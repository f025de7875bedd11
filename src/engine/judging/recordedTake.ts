import type { Span } from './axis'
import type { Frame } from '../listening/frame'
import { soundProcGlobal } from './soundProcGlobal'
import { findFirstClick, firstStepAfter, rememberedFirstClick, rememberFirstClick, usualFirstClick } from './firstBeat'
import type { TakeScore } from './takes'

/** Judges a take by the frames of its recording, from shortly before the count-in on. */
export function judgeTake(score: TakeScore, frames: Frame[], tolerance: number, onSilence = () => {}) {
  const beat = score.durationPerBeat
  const listen = (firstStep: number, due?: Span[]) => {
    const evaluator = new soundProcGlobal(score, tolerance)
    evaluator.placeSteps(firstStep)
    if (due) evaluator.due = due
    for (const frame of frames) evaluator.hear(frame)
    return evaluator
  }
  const found = findFirstClick(frames, beat)
  if (found !== undefined) rememberFirstClick(found, beat)
  const known = found ?? rememberedFirstClick(beat)
  if (known === undefined) onSilence()
  let firstStep = (frames[0]?.time ?? 0) + firstStepAfter(known ?? usualFirstClick(beat), beat)

  let evaluator = listen(firstStep)
  const shift = found === undefined ? evaluator.offBy() : 0
  if (shift) evaluator = listen((firstStep += shift))
  evaluator.judge()
  // what is awaited when helps to hear it
  if (evaluator.due !== evaluator.spans) {
    evaluator = listen(firstStep, evaluator.due)
    evaluator.judge()
  }
  return evaluator
}
