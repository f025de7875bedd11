// the part of the worklet's own scope that is used here
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

const SIZE = 1024

/** Hands over what it hears, 1024 samples at a time. */
class Blocks extends AudioWorkletProcessor {
  private block = new Float32Array(SIZE)
  private filled = 0
  private isOver = false

  constructor() {
    super()
    this.port.onmessage = () => (this.isOver = true)
  }

  process([input]: Float32Array[][]) {
    const heard = input?.[0] // absent once a source has ended: that is silence
    if (heard) this.block.set(heard, this.filled)
    this.filled += heard?.length ?? 128
    if (this.filled === SIZE) {
      this.port.postMessage(this.block, [this.block.buffer])
      this.block = new Float32Array(SIZE)
      this.filled = 0
    }
    return !this.isOver
  }
}

registerProcessor('blocks', Blocks)

export {}
