/*
 * Runs one MP3 encoding in a worker: the start message creates the file, each block is added to
 * it, and finishing posts the Blob.
 */
import { startMp3File } from './mp3File'

export type ToEncoder = { start: number } | { add: Float32Array } | 'finish'
/** The second is the whole file. */
export type FromEncoder = 'ready' | Blob

/**
 * Held as a promise, so blocks that come while the encoder still loads wait for it.
 */
let file: ReturnType<typeof startMp3File>

self.onmessage = async ({ data }: MessageEvent<ToEncoder>) => {
  if (data === 'finish') self.postMessage((await file).finish())
  else if ('start' in data) file = startMp3File(data.start)
  else (await file).add(data.add)
}
self.postMessage('ready' satisfies FromEncoder)
