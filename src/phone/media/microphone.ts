import { bench } from '../bench'
import { phoneError } from '../error'
import worklet from './blocks.worklet?worker&url'
import { getUserMedia } from './userMedia'

export const SAMPLE_RATE = 48000

export interface Microphone {
  close(): void
}

/**
 * Opens the microphone, as it is: no filter works on the sound. `hear` gets one channel in blocks of 1024 samples.
 * Resolves when sound arrives; without permission it rejects with `refused`. `onLost` runs when the microphone goes away,
 * as with an unplugged headset: from then on only silence would be heard.
 */
export async function openMicrophone(
  hear: (block: Float32Array<ArrayBuffer>) => void,
  onLost = () => {},
): Promise<Microphone> {
  const context = new AudioContext({ sampleRate: SAMPLE_RATE })
  try {
    await context.audioWorklet.addModule(worklet)
    const sound = await (bench.microphone ? soundFile(context, bench.microphone) : microphone(context, onLost))
    const blocks = new AudioWorkletNode(context, 'blocks', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    await new Promise<void>((resolve) => {
      blocks.port.onmessage = ({ data }) => {
        hear(data)
        resolve()
      }
      sound.open(blocks)
      void context.resume()
    })
    return {
      close() {
        blocks.port.onmessage = null
        sound.close()
        void context.close()
      },
    }
  } catch (error) {
    void context.close()
    throw readable(error as Error)
  }
}

interface Sound {
  open(to: AudioNode): void
  close(): void
}

async function microphone(context: AudioContext, onLost: () => void): Promise<Sound> {
  const stream = await getUserMedia({
    audio: { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  })
  // closing it here is no such event
  for (const track of stream.getTracks()) track.onended = onLost
  return {
    open: (to) => void context.createMediaStreamSource(stream).connect(to),
    close: () => stream.getTracks().forEach((track) => track.stop()),
  }
}

/** A file that stands for the microphone: it plays once, from its start. */
async function soundFile(context: AudioContext, address: string): Promise<Sound> {
  const file = await fetch(address)
  const source = new AudioBufferSourceNode(context, { buffer: await context.decodeAudioData(await file.arrayBuffer()) })
  return {
    open(to) {
      source.connect(to)
      source.start()
    },
    close: () => source.disconnect(),
  }
}

function readable({ name, message }: Error) {
  if (name === 'NotAllowedError') return phoneError('refused', message)
  return phoneError(name === 'NotFoundError' ? 'missing' : 'failed', message)
}
