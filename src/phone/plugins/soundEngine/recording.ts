import { phoneError } from '../../error'
import type { Mp3Encoder } from '../../media/mp3'
import type { Heard } from './ear'

/** What the microphone hears between a start and an end, pauses left out. */
export class TakeRecording {
  paused = false
  readonly heard: Promise<Heard>[] = []
  private isSilent = true

  constructor(
    readonly path: string,
    private encoder: Mp3Encoder,
  ) {}

  /** Takes the block over. */
  add(block: Float32Array<ArrayBuffer>, heard: Promise<Heard>) {
    if (this.paused) return
    this.isSilent &&= block.every((sample) => sample === 0)
    this.heard.push(heard)
    this.encoder.add(block)
  }

  async finish(): Promise<Blob> {
    if (!this.isSilent) return this.encoder.finish()
    this.drop()
    // no room is that quiet
    throw phoneError('missing', 'the microphone gave no sound')
  }

  drop() {
    this.encoder.close()
  }
}
