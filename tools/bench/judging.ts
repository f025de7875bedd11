import { soundProcGlobal } from '../../src/engine/judging/soundProcGlobal.ts'
import { play, record } from '../../src/engine/judging/madeTake.ts'
import type { TakeScore } from '../../src/engine/judging/takes'

const SECONDS = 240
const SCALE = [60, 62, 64, 65, 67, 69, 71, 72]

/** What judging costs for the longest take, in ms: the whole when it is over, and each frame while it is played. */
export function costOfJudging() {
  const score = quaversFor(SECONDS)
  const frames = record(play(score, 2), { clicks: [0.5, 1, 1.5], end: SECONDS })

  const taken = time(() => {
    const evaluator = new soundProcGlobal(score, 0.5)
    evaluator.placeSteps(2)
    for (const frame of frames) evaluator.hear(frame)
    evaluator.judge()
  })
  const played = time(() => {
    const evaluator = new soundProcGlobal(score, 0.5)
    evaluator.placeSteps(2)
    for (const frame of frames) evaluator.soundProc_do_realtime(frame, () => {})
  })
  return { take: taken, frame: played / frames.length }
}

/** At 120 beats a minute. */
function quaversFor(seconds: number): TakeScore {
  const stepQueue = Array.from({ length: seconds * 4 }, (_, no) => {
    const tick = 300 + 128 * no
    return { stepNo: no, tick, notes: [{ no, tick, accidental: 0, halfTone: SCALE[no % 8]!, realValue: 1 / 8 }] }
  })
  return { wholeNoteDuration: 2, durationPerBeat: 0.5, trainStartOffsetTicks: 0, stepQueue }
}

function time(run: () => void): number {
  const start = performance.now()
  run()
  return performance.now() - start
}
