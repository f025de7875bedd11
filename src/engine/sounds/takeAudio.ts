import { files } from '@/phone'

/** The sound of a recorded take. */
export class TakeAudio {
  private buffer?: AudioBuffer
  private source?: AudioBufferSourceNode

  constructor(private context: BaseAudioContext) {}

  async load(path: string) {
    const bytes = await files.readBytes(path)
    this.buffer = await this.context.decodeAudioData(bytes).catch(() => {
      throw new Error('decode buffer error')
    })
  }

  /** Both in seconds. */
  play(offset: number, length: number) {
    this.source = new AudioBufferSourceNode(this.context, { buffer: this.buffer })
    this.source.connect(this.context.destination)
    this.source.start(0, offset, length)
  }

  stop() {
    this.source?.stop()
  }
}
