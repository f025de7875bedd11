import type { ClickSettings, StandAloneMetroPlayer } from '@/engine/clicks/standAloneMetroPlayer'
import { soundProcGlobal } from '@/engine/judging/soundProcGlobal'
import type { Frame } from '@/engine/listening/frame'
import { arriving } from '@/phone/arriving'

/** One click a second, all of them alike. */
const CLICKS: ClickSettings = { bpm: 60, metroCnt: 16, rhythm: 'off', backSound: 'di' }
/** The last of the five clicks begins then. */
const SECONDS = 4
const TICKS_PER_SECOND = 256
/** For the sound to begin. */
const PATIENCE = 10_000 // ms

type Player = Pick<StandAloneMetroPlayer, 'setConfig' | 'play' | 'pause' | 'getCurrentTime' | 'onMetroGoing'>

/** Plays five clicks and finds out whether the microphone hears three in a row. */
export class NoiseCheck {
  private analyser = new soundProcGlobal()
  /** Of the first frame, in ms. */
  private firstFrame?: number
  /** Only while it plays: what is heard before would count as the start. */
  private isListening = false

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
    await arriving(this.player.play(), PATIENCE)
    const startTime = this.player.getCurrentTime()
    this.player.onMetroGoing = () => this.count(Math.floor(this.player.getCurrentTime() - startTime + 1))
    this.isListening = true
    // the audio clock may stop, as in a call
    setTimeout(() => this.count(SECONDS + 1), 1000 * (SECONDS + 1))
  }

  hear(frame: Frame) {
    if (!this.isListening || this.analyser.firstMetronomeTime >= 0) return
    this.firstFrame ??= frame.time
    const time = (frame.time - this.firstFrame) / 1000
    this.analyser.soundProc_do_realtime({ ...frame, time }, ({ resultType, reportTime }) => {
      if (resultType === 'findMetronome') this.told.result((reportTime - 2) * TICKS_PER_SECOND)
    })
  }

  private count(clicks: number) {
    if (!this.isListening) return
    this.told.progress(clicks)
    if (clicks <= SECONDS) return
    this.isListening = false
    this.player.onMetroGoing = undefined
    // what is queued still sounds
    this.player.pause()
    if (this.analyser.firstMetronomeTime < 0) this.told.result()
  }
}
