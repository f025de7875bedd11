import { dialogs, type PhoneError } from '@/phone'
import { Detector } from '../listening/detector'
import { SteadyPitch } from './steady'

/** Listens and tells which note is played, as a MIDI number with a fraction; 0 is silence. */
export class PitchFollower {
  private detector = new Detector()
  private isOver = false

  constructor(private tell: (reading: number) => void) {}

  async start() {
    const steady = new SteadyPitch()
    let heard: number | undefined
    this.detector.setAbleFollowPitch(true)
    this.detector.mySoundProcGlobal.RegisterOneEvent(0, (note) => (heard = note), 3)
    // comes after the tracker, which may tell several things of one frame, or nothing
    this.detector.detectorEventPipe = () => {
      const reading = heard === undefined ? undefined : steady.next(heard)
      heard = undefined
      if (reading !== undefined) this.tell(reading)
    }
    try {
      await this.detector.init()
    } catch (error) {
      if (!this.isOver) explain(error as PhoneError)
    }
  }

  /** The frequency of A4. */
  setHz(frequency: number) {
    this.detector.setHz(frequency)
  }

  /** For good, also while the microphone is still being opened. */
  async end() {
    this.isOver = true
    this.detector.detectorEventPipe = undefined
    this.detector.stopFollowDetecter()
    await this.detector.close()
  }
}

function explain({ code }: PhoneError) {
  const text = code === 'refused' ? '请允许使用麦克风后再试' : '没有找到麦克风'
  dialogs.toast(text, { ms: 3000 })
}
