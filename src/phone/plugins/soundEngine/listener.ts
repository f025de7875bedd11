import { type Microphone, openMicrophone } from '../../media/microphone'
import { type Ask, askWorker } from '../../tasks'
import { HOP, SAMPLE_RATE, type Heard } from './ear'
import type { EarTasks } from './ear.worker'
import { startEar } from './measure'

/** `time` is the end of the block, in ms on a clock that all microphones of the page share. */
type OnBlock = (block: Float32Array<ArrayBuffer>, heard: Promise<Heard>, time: number) => void

/** A microphone, and somebody who hears it. */
export class Listener {
  private microphone?: Microphone
  private worker?: Worker
  private ask?: Ask<EarTasks>

  constructor(
    private onBlock: OnBlock,
    private onLost: () => void,
  ) {}

  get isOpen() {
    return Boolean(this.microphone)
  }

  /** Resolves when sound arrives. */
  async open() {
    if (this.microphone) return
    const ask = (this.ask ??= askWorker<EarTasks>((this.worker = startEar()), {
      onMissing: () => (this.ask = undefined),
    }))
    // no microphone opens for nobody
    await ask('begin')
    let time = performance.now()
    const hear = (block: Float32Array<ArrayBuffer>) => {
      time += (1000 * HOP) / SAMPLE_RATE
      this.onBlock(block, ask('hear', block), time)
    }
    this.microphone = await openMicrophone(hear, () => {
      this.close()
      this.onLost()
    })
  }

  close() {
    this.microphone?.close()
    this.microphone = undefined
  }

  /** Closes it for good. */
  end() {
    this.close()
    this.worker?.terminate()
  }
}
