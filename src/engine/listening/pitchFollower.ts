import { dialogs, type PhoneError } from '@/phone'
import { Detector } from './detector'
import { readNotes } from './readings'

/** Listens and tells which note is played, as a MIDI number with a fraction; 0 is silence. */
export class PitchFollower {
  private detector = new Detector()
  private isOver = false

  constructor(private tell: (reading: number) => void) {}

  /** Answers whether it hears. */
  async start(): Promise<boolean> {
    this.detector.setAbleFollowPitch(true)
    this.detector.detectorEventPipe = readNotes(this.detector.mySoundProcGlobal, this.tell)
    // without the headset there is still the phone's own
    this.detector.onLost = () => void this.start()
    try {
      await this.detector.init()
      return true
    } catch (error) {
      if (!this.isOver) await explain(error as PhoneError)
      return false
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

const REASONS: Partial<Record<PhoneError['code'], string>> = {
  refused: '请允许使用麦克风后再试',
  late: '网络太慢，还没有准备好。请检查网络，过一会儿再试。',
}

function explain({ code }: PhoneError) {
  const content = REASONS[code] ?? '麦克风打不开，请检查后再试'
  return dialogs.modal({ content, showCancel: false })
}
