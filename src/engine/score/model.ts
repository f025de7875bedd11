import type { LineInfo, MeasureInfo, NoteInfo, ScoreInfo } from '@/data/score'

/**
 * A score made ready to play: lines, bars, steps and notes point to each other, pitches are sounding ones. A step is all
 * that begins at one moment; steps stand in the order of playing, so a repeated bar has steps of its own each time.
 */
export interface LinkedScore extends Omit<ScoreInfo, 'lineInfo' | 'measureInfo' | 'noteInfo' | 'scorePara'> {
  lineInfo: Line[]
  measureInfo: Measure[]
  noteInfo: WrittenNote[]
  playMeasureInfo: PlayMeasure[]
  stepQueue: { steps: Step[] }
  /** Where the metronome begins: a full bar before the second bar when the first is a pickup. */
  firstMetroTick: number
  scorePara: ScoreInfo['scorePara'] | null
}

export interface Line extends Omit<
  LineInfo,
  'startMeasureIndex' | 'endMeasureIndex' | 'startStepIndex' | 'endStepIndex'
> {
  startMeasure?: PlayMeasure
  endMeasure?: PlayMeasure
  startStep?: Step
  endStep?: Step
}

type Unlinked = 'startStepIndex' | 'endStepIndex' | 'startNoteIndex' | 'endNoteIndex'
export interface Measure extends Omit<MeasureInfo, Unlinked> {
  currentLine: Line
  startStep?: Step
  endStep?: Step
}

/** A bar as often as it is played. */
export interface PlayMeasure extends Omit<Measure, 'currentLineIndex'> {
  playMeasureIdx: number
}

export interface Step {
  /** Of playing, not of the page. */
  tick: number
  stepNo: number
  notes: StepNote[]
  /** Index of the written bar. */
  measureId: number
  playMeasureIdx: number
}

export interface WrittenNote extends Omit<NoteInfo, 'currentMeasureIndex' | 'currentStepIndex'> {
  currentMeasure: Measure
  currentStep?: Step
  /** Which of the staves that sound together. */
  voiceId: number
}

export interface StepNote extends WrittenNote {
  currentPlayMeasure: PlayMeasure
  /** How long it sounds, in whole notes: a chain of ties sounds as its first note. */
  playRealValue?: number
  /** A rest of more than two whole notes is played as two. */
  isLongRest?: boolean
  srcRealValue?: number
}

export const TICKS_PER_WHOLE_NOTE = 1024
