import { type LinkedScore, type Step, TICKS_PER_WHOLE_NOTE } from '../score/model'
import { progressAt, stepAfter } from '../score/position'
import type { InstrumentPlayer, SoundRequest } from '../sounds/contract'
import type { Passage } from './plan'
import { PlaybackScheduler, type Sounding } from './playbackScheduler'

export type PlaybackState = 'INIT' | 'PLAYING' | 'STOPPED' | 'PAUSED'
export type PlaybackSwitch = 'accompany' | 'metronome' | 'songWord'

const EVERY = 10 // ms
/** Seconds until the first sound, so that it is queued in time like all others. */
const LEAD = 0.05
/** A step counts as begun this many seconds early, so that a pause on its first sound moves on to the next. */
const COMPENSATE = 0.04

/** Plays passages of a score on an instrument, with a metronome. */
export class PlaybackEngine {
  state: PlaybackState = 'INIT'
  /** Beats of a bar, and beats of a whole note. */
  numerator = 4
  denominator = 4
  readonly control: Record<PlaybackSwitch, boolean> = { metronome: false, accompany: false, songWord: false }
  readonly playbackSettings: {
    bpm: number
    instrument?: InstrumentPlayer
    volumes: { metronome: number; accompany: number }
  } = { bpm: 60, volumes: { metronome: 1, accompany: 10 } }
  scheduler?: PlaybackScheduler
  /** Called a hundred times a second while playing. */
  onProgress: (tick: number) => void = () => {}

  private steps: Step[] = []
  /** Where play stands while it rests. */
  private stepIdx = 0
  private passage?: Passage
  private timer?: ReturnType<typeof setInterval>

  constructor(private makeInstrument: () => InstrumentPlayer) {}

  loadInstrument(name: string): Promise<unknown> {
    if (this.passage) this.pause()
    this.playbackSettings.instrument = this.makeInstrument()
    return this.playbackSettings.instrument.instrument(name)
  }

  loadScore(score: LinkedScore) {
    this.playInOrder(score)
    this.denominator = 1 / score.beatDuration
    this.numerator = score.beatsPerMeasure
    Object.assign(this.control, { metronome: false, accompany: true, songWord: false })
    this.scheduler!.playVoiceType = 'all'
  }

  /** Takes the steps of a score whose bars were laid anew. What was switched stays. */
  playInOrder(score: LinkedScore) {
    this.stop()
    this.steps = score.stepQueue.steps
    const playVoiceType = this.scheduler?.playVoiceType ?? 'all'
    this.scheduler = Object.assign(new PlaybackScheduler(score), { playVoiceType })
  }

  /** From where play stands to a step, the last one when not given. */
  play(to = this.steps.length - 1, countIn?: Passage['countIn']) {
    if (!this.scheduler || !this.instrument || this.passage) return
    void this.instrument.play()
    this.passage = { from: this.stepIdx, to: Math.max(to, this.stepIdx), countIn }
    this.scheduler.start(this.passage, this.now + LEAD, this.tickLength)
    this.state = 'PLAYING'
    this.timer = setInterval(() => this.run(), EVERY)
    this.run()
  }

  /** The next play begins at the step after the last one that began to sound. */
  pause() {
    this.halt()
    this.state = 'PAUSED'
  }

  stop() {
    this.halt()
    this.stepIdx = 0
    this.state = 'STOPPED'
  }

  jumpToStep(step: number) {
    if (this.passage) this.pause()
    this.stepIdx = Math.max(0, Math.min(step, this.steps.length - 1))
  }

  setBpm(bpm: number) {
    this.playbackSettings.bpm = bpm
    if (this.passage) this.scheduler!.setTickLength(this.tickLength, this.now)
  }

  /** Has all sounded that was to be played? */
  get isOver(): boolean {
    return this.passage !== undefined && this.scheduler!.isOver(this.now)
  }

  /** While playing, how long until a tick sounds; below 0 once it has. */
  secondsUntil(tick: number): number {
    return this.scheduler!.timeOf(tick) - this.now
  }

  /** Of a whole note, in whole ms. */
  get wholeNoteLength(): number {
    return Math.round((60 / this.playbackSettings.bpm) * this.denominator * 1000)
  }

  getCurrentTick(): number {
    return this.passage ? this.scheduler!.tickAt(this.heard) : (this.steps[this.stepIdx]?.tick ?? 0)
  }

  getCurrentStepProgress(): number {
    return progressAt(this.steps, this.getCurrentTick())
  }

  /** While playing, the step after the one that sounds. */
  get currentIterationStep(): number {
    if (!this.passage) return this.stepIdx
    const { from, to } = this.passage
    const next = stepAfter(this.steps, this.scheduler!.tickAt(this.now + COMPENSATE))
    return Math.max(from, Math.min(next, to))
  }

  private run() {
    const { instrument, now } = this
    for (const sounding of this.scheduler!.takeDue(now)) {
      const sounds = this.requestsFor(sounding)
      if (sounds.length) instrument!.schedule(Math.max(0, sounding.at - now), sounds, sounding.at)
    }
    this.onProgress(this.scheduler!.tickAt(this.heard))
  }

  private requestsFor(sounding: Sounding): SoundRequest[] {
    const { metronome, accompany } = this.playbackSettings.volumes
    if ('notes' in sounding) {
      if (!this.control.accompany) return []
      return sounding.notes.map(({ note: { halfTone, custom, realValue }, duration }) => {
        return { note: halfTone, duration, gain: accompany, custom, realValue }
      })
    }
    const { strong, countsIn } = sounding
    if (!this.control.metronome && !countsIn) return []
    return [{ note: strong ? 'metro--len1di' : 'metro--len1da', gain: metronome, countsIn }]
  }

  /** Ends play where it is; nothing stays queued. What was played to its end may ring on. */
  private halt() {
    clearInterval(this.timer)
    if (this.passage && !this.isOver) this.instrument!.stop()
    this.stepIdx = this.currentIterationStep
    this.passage = undefined
  }

  private get instrument() {
    return this.playbackSettings.instrument
  }
  private get now(): number {
    return this.instrument?.getRealAcTime() ?? 0
  }
  /** The time of what reaches the ear just now; marks and cursor go by it. */
  private get heard(): number {
    return this.now - (this.instrument?.getOutputDelay() ?? 0)
  }
  /** In seconds. */
  private get tickLength(): number {
    return this.wholeNoteLength / 1000 / TICKS_PER_WHOLE_NOTE
  }
}
