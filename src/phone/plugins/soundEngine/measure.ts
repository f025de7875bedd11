import { ahead } from '../../arriving'
import { phoneError } from '../../error'
import { askWorker } from '../../tasks'
import { HOP, LOOK_BACK, SAMPLE_RATE, type Heard } from './ear'
import type { EarTasks } from './ear.worker'

export const startEar = () => new Worker(new URL('./ear.worker.ts', import.meta.url), { type: 'module' })

/** Whoever wants to be heard waits for no line then. */
export const loadEar = ahead(async () => {
  const worker = startEar()
  await askWorker<EarTasks>(worker)('begin').finally(() => worker.terminate())
})

/** Hears a sound file as the microphone would have; of several channels the first. */
export async function measure(file: ArrayBuffer): Promise<Heard[]> {
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(file).catch((error: Error) => {
    throw phoneError('failed', error.message)
  })
  const samples = sound.getChannelData(0)
  // several ears, each with a part
  const ears = Math.min(4, navigator.hardwareConcurrency)
  const share = Math.ceil(samples.length / HOP / ears) * HOP
  const parts = Array.from({ length: ears }, (_, i) => hearPart(samples, i * share, (i + 1) * share))
  return (await Promise.all(parts)).flat()
}

async function hearPart(samples: Float32Array, start: number, end: number): Promise<Heard[]> {
  const before = Math.min(start, LOOK_BACK)
  const worker = startEar()
  try {
    const heard = await askWorker<EarTasks>(worker)('hearAll', samples.slice(start - before, end))
    return heard.slice(before / HOP)
  } finally {
    worker.terminate()
  }
}
