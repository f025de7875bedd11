import type { Mp3Encoder } from '../../media/mp3'
import { SAMPLE_RATE } from './ear'

const BYTES = 2

/** Writes one WAV of one channel, in place of an MP3. */
export function createWavEncoder(): Mp3Encoder {
  let pieces: Int16Array<ArrayBuffer>[] = []
  return {
    ready: Promise.resolve(),
    add: (block) => void pieces.push(Int16Array.from(block, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff)),
    async finish() {
      const size = pieces.reduce((sum, piece) => sum + piece.byteLength, 0)
      return new Blob([header(size), ...pieces], { type: 'audio/wav' })
    },
    close: () => void (pieces = []),
  }
}

function header(size: number) {
  const view = new DataView(new ArrayBuffer(44))
  const text = (at: number, letters: string) =>
    [...letters].forEach((letter, i) => view.setUint8(at + i, letter.charCodeAt(0)))
  text(0, 'RIFF')
  view.setUint32(4, 36 + size, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true) // whole numbers
  view.setUint16(22, 1, true) // one channel
  view.setUint32(24, SAMPLE_RATE, true)
  view.setUint32(28, SAMPLE_RATE * BYTES, true)
  view.setUint16(32, BYTES, true)
  view.setUint16(34, 8 * BYTES, true)
  text(36, 'data')
  view.setUint32(40, size, true)
  return view.buffer
}
