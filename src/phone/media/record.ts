/*
 * Records the microphone into one MP3, written to a temporary file or a given folder. Blocks flow
 * from the microphone through `hear` to the encoder until `stop` is called by the caller, the
 * length limit, a lost microphone or the end of the scope. `stop` only resolves a promise, so
 * repeated calls do nothing more.
 */
import { phoneError } from '../error'
import type { Files } from '../files/contract'
import type { RecorderOptions, Recording } from './contract'
import { openMicrophone, SAMPLE_RATE } from './microphone'
import { createMp3Encoder } from './mp3'

/**
 * Shared by all callers, so one recording runs at a time.
 */
let busy = false

export async function record(files: Files, ended: AbortSignal, options: RecorderOptions = {}): Promise<Recording> {
  if (busy) throw phoneError('busy', 'another recording is running')
  busy = true
  // Counted in samples: the default 600000 ms make 28800000.
  const limit = Math.round(((options.duration ?? 600_000) / 1000) * SAMPLE_RATE)
  const encoder = createMp3Encoder(options.encodeBitRate)
  let samples = 0
  let stop = () => {}
  const stopped = new Promise<void>((resolve) => (stop = resolve))

  function hear(block: Float32Array<ArrayBuffer>) {
    // Cuts the last block to fit: for one second, 46 blocks of 1024 make 47104, and the next gives
    // 896.
    const wanted = samples + block.length > limit ? block.slice(0, limit - samples) : block
    samples += wanted.length
    encoder.add(wanted)
    if (samples === limit) stop()
  }

  async function finish() {
    const clip = await encoder.finish()
    const name = `${Date.now()}.mp3`
    if (!options.folder) return files.temporary(name, clip)
    const path = files.toAppPath(`${options.folder}/${name}`)
    await files.write(path, clip)
    return path
  }

  try {
    await encoder.ready
    const microphone = await openMicrophone(hear, stop)
    const finished = stopped.then(async () => {
      // Closed first, so no block reaches the encoder after it was told to finish.
      microphone.close()
      busy = false
      return { path: await finish(), seconds: samples / SAMPLE_RATE }
    })
    ended.addEventListener('abort', stop)
    // The scope may have ended while the microphone opened, and then no event follows.
    if (ended.aborted) stop()
    return { stop, finished }
  } catch (error) {
    busy = false
    encoder.close()
    throw error
  }
}
