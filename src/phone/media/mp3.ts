import { ahead, arriving } from '../arriving'
import { phoneError } from '../error'
import type { FromEncoder, ToEncoder } from './mp3.worker'

/** Writes one MP3 of one channel at 48000 Hz, in a worker of its own. */
export interface Mp3Encoder {
  /** Rejects when its script doesn't come: whoever played on would play for nothing. */
  ready: Promise<void>
  /** Takes the block over: it is empty afterwards. */
  add(block: Float32Array<ArrayBuffer>): void
  /** The whole file, which decodes sample for sample as long as what was added. */
  finish(): Promise<Blob>
  /** Drops what was added. Finishing does it too. */
  close(): void
}

export function createMp3Encoder(bitsPerSecond = 96_000): Mp3Encoder {
  const worker = new Worker(new URL('./mp3.worker.ts', import.meta.url), { type: 'module' })
  const send = (message: ToEncoder, transfer: Transferable[] = []) => worker.postMessage(message, transfer)
  let begin = () => {}
  const begun = new Promise<void>((resolve) => (begin = resolve))
  const file = new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<FromEncoder>) => (data === 'ready' ? begin() : resolve(data))
    worker.onerror = ({ message }) => reject(phoneError('late', message || 'the encoder did not load'))
  }).finally(() => worker.terminate())
  file.catch(() => {}) // told by `finish`
  send({ start: bitsPerSecond })
  return {
    ready: arriving(Promise.race([begun, file.then(() => {})])),
    add: (block) => send({ add: block }, [block.buffer]),
    finish() {
      send('finish')
      return file
    },
    close: () => worker.terminate(),
  }
}

export const loadMp3Encoder = ahead(async () => {
  const encoder = createMp3Encoder()
  await encoder.ready.finally(encoder.close)
})
