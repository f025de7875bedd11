import type { DetectFrame } from '../listening/frame'
import { TICKS_PER_WHOLE_NOTE } from '../score/model'
import { positionAt, type Span, spansOf } from './axis'
import { isThirdClick } from './clicks'
import { eventsIn } from './events'
import { Hearing } from './hearing'
import { judge } from './judge'
import { samePitchClass } from './pitch'
import type { JudgedStep, NoteEvent, TakeScore, TakeStep } from './takes'

export interface Report {
  /** The third click of the count-in; another note; the take has gone on to the next step. */
  resultType: 'findMetronome' | 'newEventRaise' | 'noShowCheck'
  reportTime: number
  crntStepIndex?: number
}

export interface EvaluatedScore extends TakeScore {
  stepQueue: (TakeStep & Partial<JudgedStep>)[]
  /** Ticks from the start of the take to its first step, and that less the step's own tick. */
  trainStartOffsetTicks: number
  trainStartOffsetTicksIndeed?: number
}

/** Compares one take with its score. Frames come in order, with their time in seconds. */
export class soundProcGlobal {
  trainScoreInfo: EvaluatedScore = {
    ...{ durationPerBeat: 1, wholeNoteDuration: 4 },
    ...{ trainStartOffsetTicks: 0, stepQueue: [] },
  }
  /** How far a note may be off, in beats and in semitones alike. */
  tolerance = 0.2
  /** When the third click of the count-in was heard; -1 before. */
  firstMetronomeTime = -1
  detectEventChain: NoteEvent[] = []

  private hearing = new Hearing()
  private spans: Span[] = []

  /** Says when the first step is due, in ticks. */
  setScoreTimeOffsetWithTraintimeAxis(ticks: number) {
    const score = this.trainScoreInfo
    if (!score.stepQueue.length) return
    this.spans = spansOf(score, (ticks * score.wholeNoteDuration) / TICKS_PER_WHOLE_NOTE)
    score.trainStartOffsetTicks = ticks
    score.trainStartOffsetTicksIndeed = ticks - score.stepQueue[0]!.tick
  }

  soundProc_do(frame: DetectFrame) {
    this.hearing.add(frame)
  }

  /** Judges all that was heard so far. */
  secondPassProc() {
    const { points } = this.hearing
    if (!this.spans.length || !points.length) return
    const now = points.at(-1)!.time
    const { steps, events } = judge(this.trainScoreInfo, this.spans, eventsIn(points), now, this.tolerance)
    this.trainScoreInfo.stepQueue = steps
    this.detectEventChain = events
  }

  /** Looks for the count-in, and once the first step is placed, judges at every new note and every new step. */
  soundProc_do_realtime(frame: DetectFrame, report: (report: Report) => void) {
    const { points } = this.hearing
    const [before, last] = [points.at(-1), this.detectEventChain.at(-1)]
    const { time, label } = this.hearing.add(frame)
    if (this.firstMetronomeTime < 0 && this.hearsThirdClick(time)) {
      this.firstMetronomeTime = time
      report({ resultType: 'findMetronome', reportTime: time })
    }
    if (!this.spans.length || !before) return

    const position = positionAt(this.spans, time)
    const isNextStep = position >= 1 && Math.floor(position) > Math.floor(positionAt(this.spans, before.time))
    const isNextNote = Math.abs(label) >= 1 && !(last && samePitchClass(label, last.notePitch))
    if (!isNextStep && !isNextNote) return
    this.secondPassProc()
    const reports = { reportTime: time, crntStepIndex: position }
    if (isNextNote) report({ resultType: 'newEventRaise', ...reports })
    if (isNextStep) report({ resultType: 'noShowCheck', ...reports })
  }

  subtractOctave(played: number, written: number): number {
    return subtractOctave(played, written)
  }

  private hearsThirdClick(now: number): boolean {
    const { points } = this.hearing
    const beat = this.trainScoreInfo.durationPerBeat
    return now - points[0]!.time < Math.max(5, 2.6 * beat) && isThirdClick(points, beat)
  }
}
