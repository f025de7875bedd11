// Judges takes of some instruments; `marks.ts` starts several of these.
import { judgeTake } from '../../../src/engine/judging/recordedTake.ts'
import { flagsOf } from '../../../src/engine/judging/liveVerdicts.ts'
import { type DetectFrame, frameFrom } from '../../../src/engine/listening/frame.ts'
import { fakePhone } from '../../../src/phone/fake.ts'
import { hearAll } from '../../../src/phone/plugins/soundEngine/ear.ts'
import { frameFile } from '../../../src/phone/plugins/soundEngine/frames.ts'
import { Orchestra, PROGRAMS } from './orchestra.ts'
import { BEFORE, type MadeTake, makeTake } from './take.ts'

export interface Job {
  instruments: string[]
  takes: number
  seed: number
  font: string
  click: number[]
}
export interface Mark {
  instrument: string
  /** Seconds. */
  length: number
  isMistake: boolean
  isMarkedRight: boolean
}

function marksOf(instrument: string, { score, tolerance, sound, steps }: MadeTake): Mark[] {
  // each on a phone that has heard no count-in yet
  fakePhone()
  const { log } = JSON.parse(frameFile(hearAll(sound))) as { log: DetectFrame[] }
  const frames = log.map(frameFrom).filter(({ time }) => time >= BEFORE)
  const judged = judgeTake(score, frames, tolerance).trainScoreInfo.stepQueue
  return judged.map((step, i) => {
    const { isCrntNoteShow, isNoteNoShow, isWrongNoteShow, CrntNotePitchAlert, CrntNoteTimeAlert } = flagsOf(step)
    const isMarked = isNoteNoShow || isWrongNoteShow || CrntNotePitchAlert || CrntNoteTimeAlert
    const { length, mistake } = steps[i]!
    return { instrument, length, isMistake: Boolean(mistake), isMarkedRight: Boolean(isCrntNoteShow && !isMarked) }
  })
}

process.once('message', async ({ instruments, takes, seed, font, click }: Job) => {
  const marks: Mark[] = []
  for (const instrument of instruments) {
    const orchestra = new Orchestra(PROGRAMS[instrument]!, font)
    const first = seed + 1000 * Object.keys(PROGRAMS).indexOf(instrument)
    for (let i = 0; i < takes; i++)
      marks.push(...marksOf(instrument, await makeTake(instrument, first + i, orchestra, Float32Array.from(click))))
  }
  process.send!(marks, () => process.disconnect())
})
