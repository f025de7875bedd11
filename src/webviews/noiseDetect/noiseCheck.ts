import type { ClickSettings, StandAloneMetroPlayer } from '@/engine/clicks/player'
import { soundProcGlobal } from '@/engine/judging/evaluator'
import type { DetectFrame } from '@/engine/listening/frame'

/** One click a second, all of them alike. */
const CLICKS: ClickSettings = { bpm: 60, metroCnt: 16, rhythm: 'off', backSound: 'di' }
/** The last of the five clicks begins then. */
const SECONDS = 4
const TICKS_PER_SECOND = 256

type Player = Pick<StandAloneMetroPlayer, 'setConfig' | 'play' | 'pause' | 'getCurrentTime' | 'onMetroGoing'>

/** Plays five clicks and finds out whether the microphone hears three in a row. */
export class NoiseCheck {
  private analyser = new soundProcGlobal()
  /** Of the first frame, in ms. */
  private firstFrame?: number
  private isOver = false

  constructor(
    private player: Player,
    private told: {
      /** How many clicks are due by now. */
      progress: (clicks: number) => void
      /** The time from the first frame to the first click heard, in ticks; nothing when it failed. */
      result: (firstNoteTick?: number) => void
    },
  ) {}

  /** Rejects when nothing can be played. */
  async start() {
    this.player.setConfig(CLICKS)
    await this.player.play()
    const startTime = this.player.getCurrentTime()
    this.player.onMetroGoing = () => this.count(Math.floor(this.player.getCurrentTime() - startTime + 1))
  }

  hear(frame: DetectFrame) {
    if (this.isOver || this.analyser.firstMetronomeTime >= 0) return
    this.firstFrame ??= Number(frame.timeStr)
    const seconds = (Number(frame.timeStr) - this.firstFrame) / 1000
    this.analyser.soundProc_do_realtime({ ...frame, timeStr: String(seconds) }, ({ resultType, reportTime }) => {
      if (resultType === 'findMetronome') this.told.result((reportTime - 2) * TICKS_PER_SECOND)
    })
  }

  private count(clicks: number) {
    this.told.progress(clicks)
    if (clicks <= SECONDS) return
    this.isOver = true
    this.player.onMetroGoing = undefined
    // what is queued still sounds
    this.player.pause()
    if (this.analyser.firstMetronomeTime < 0) this.told.result()
  }
}
