import { type LinkedScore, type Step, type StepNote, type TempoMap, TICKS_PER_WHOLE_NOTE } from '../score/model'
import { tempoFrom, toEven, toTick } from '../score/tempo'
import { isChosen } from '../score/voices'
import { type Beat, beatsOf } from './metronome'
import { type Passage, type Plan, planPassage } from './plan'

/** Sounds are handed over this many seconds before they are due, so that a busy page delays none. */
const AHEAD = 1
/** What is later than this is left out: after the page stood still for long, everything missed would sound at once. */
const TOO_LATE = 0.1

/** `at` is a time of the audio clock in seconds. */
export type Sounding =
  { at: number; strong: boolean; countsIn?: boolean } | { at: number; notes: { note: StepNote; duration: number }[] }

/** Turns a passage into sounds with their times, computed from one start. It has no clock and no timer of its own. */
export class PlaybackScheduler {
  /** 'left' or 'right' hand, 'melody' or 'accompany'; anything else plays all notes. */
  playVoiceType = 'all'
  private readonly steps: Step[]
  private readonly beats: Beat[]
  private plan: Plan = { start: 0, end: 0, due: [] }
  private tempo: TempoMap = []
  /** Seconds. */
  private tickLength = 0
  private origin = { time: 0, even: 0 }
  private from = 0
  private next = 0

  constructor(score: LinkedScore) {
    this.steps = score.stepQueue.steps
    this.beats = beatsOf(score.playMeasureInfo, this.steps)
  }

  start(passage: Passage, time: number, tickLength: number) {
    this.tickLength = tickLength
    this.plan = planPassage(this.steps, this.beats, passage)
    this.tempo = tempoFrom(this.steps, passage.from)
    this.origin = { time, even: toEven(this.tempo, this.plan.start) }
    this.from = passage.from
    this.next = 0
  }

  setTickLength(tickLength: number, time: number) {
    this.origin = { time, even: this.evenAt(time) }
    this.tickLength = tickLength
  }

  tickAt(time: number): number {
    return Math.max(this.plan.start, toTick(this.tempo, this.evenAt(time)))
  }

  timeOf(tick: number): number {
    return this.origin.time + (toEven(this.tempo, tick) - this.origin.even) * this.tickLength
  }

  isOver(time: number): boolean {
    return time >= this.timeOf(this.plan.end)
  }

  /** What falls due soon, each sound once. */
  takeDue(time: number): Sounding[] {
    const due: Sounding[] = []
    for (let event = this.plan.due[this.next]; event; event = this.plan.due[++this.next]) {
      const at = this.timeOf(event.tick)
      if (at > time + AHEAD) break
      if (at < time - TOO_LATE) continue
      due.push('step' in event ? { at, notes: this.notesOf(event.step) } : { ...event, at })
    }
    return due
  }

  private notesOf({ tick, notes }: Step) {
    const isStruck = ({ halfTone, tiedTo }: StepNote) => halfTone && (!tiedTo || tiedTo.stepNo < this.from)
    return notes
      .filter((note) => isStruck(note) && isChosen(note, this.playVoiceType))
      .map((note) => {
        const end = Math.min(this.plan.end, tick + note.playRealValue * TICKS_PER_WHOLE_NOTE)
        return { note, duration: this.timeOf(end) - this.timeOf(tick) }
      })
  }

  private evenAt(time: number): number {
    return this.origin.even + (time - this.origin.time) / this.tickLength
  }
}
