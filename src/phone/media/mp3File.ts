/*
 * Encodes blocks into MP3 pieces while counting samples and bytes. The info frame states these
 * totals, so it is built last though it stands first in the Blob.
 */
import { createMp3Encoder } from 'wasm-media-encoders'
import { infoFrame } from './infoFrame'

const RATES = [64, 80, 96, 112, 128, 160, 192, 224, 256, 320] as const

/** Encodes one channel at 48000 Hz. */
export async function startMp3File(bitsPerSecond: number) {
  // The next rate that is not lower: 90000 gives 96, and anything above 320000 gives 320.
  const kbps = RATES.find((rate) => rate * 1000 >= bitsPerSecond) ?? 320
  const encoder = await createMp3Encoder()
  encoder.configure({ channels: 1, sampleRate: 48000, outputSampleRate: 48000, bitrate: kbps })
  const pieces: Uint8Array<ArrayBuffer>[] = []
  let samples = 0
  let bytes = 0

  // the encoder writes over what it answered
  function keep(piece: Uint8Array) {
    pieces.push(piece.slice())
    bytes += piece.length
  }
  return {
    add(block: Float32Array) {
      samples += block.length
      keep(encoder.encode([block]))
    },
    finish() {
      // The encoder still holds a rest, which must be counted before the info frame is made.
      keep(encoder.finalize())
      return new Blob([infoFrame({ samples, bytes, kbps }), ...pieces], { type: 'audio/mpeg' })
    },
  }
}
