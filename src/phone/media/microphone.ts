import { pause } from '@/data/pause'
import { ahead, arriving } from '../arriving'
import { bench } from '../bench'
import { phoneError, type PhoneError } from '../error'
import worklet from './blocks.worklet?worker&url'
import { getUserMedia } from './userMedia'

export const SAMPLE_RATE = 48000

export interface Microphone {
  close(): void
}

export const loadMicrophone = ahead(async () => void (await (await fetch(worklet)).arrayBuffer()))

/** The worklet needs so long to end; where the context is closed before, the browser keeps its nodes for ever. */
const ENDING = 100 // ms
/** Within it sound arrives, or never: a computer without a loudspeaker may hear nothing either. */
const PATIENCE = 5000 // ms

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
  let sound: Sound | undefined
  let blocks: AudioWorkletNode | undefined
  function close() {
    if (blocks) {
      blocks.port.onmessage = null
      blocks.port.postMessage('end')
    }
    sound?.source.disconnect()
    sound?.end()
    void pause(ENDING).then(() => context.close())
  }
  try {
    await arriving(context.audioWorklet.addModule(worklet))
    sound = await (bench.microphone ? soundFile(context, bench.microphone) : microphone(context, onLost))
    blocks = new AudioWorkletNode(context, 'blocks', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    const { port } = blocks
    const heard = new Promise<void>((resolve) => {
      port.onmessage = ({ data }) => {
        hear(data)
        resolve()
      }
    })
    sound.source.connect(blocks)
    sound.start?.()
    void context.resume()
    await Promise.race([heard, nothing()])
    return { close }
  } catch (error) {
    close()
    throw readable(error as Error)
  }
}

async function nothing() {
  await pause(PATIENCE)
  throw new Error('the microphone gives no sound')
}

interface Sound {
  source: AudioNode
  start?(): void
  end(): void
}

async function microphone(context: AudioContext, onLost: () => void): Promise<Sound> {
  const stream = await getUserMedia({
    audio: { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  })
  // closing it here is no such event
  for (const track of stream.getTracks()) track.onended = onLost
  return {
    source: context.createMediaStreamSource(stream),
    end: () => stream.getTracks().forEach((track) => track.stop()),
  }
}

/** A file that stands for the microphone: it plays once, from its start. */
async function soundFile(context: AudioContext, address: string): Promise<Sound> {
  const file = await fetch(address)
  const source = new AudioBufferSourceNode(context, { buffer: await context.decodeAudioData(await file.arrayBuffer()) })
  return { source, start: () => source.start(), end() {} }
}

function readable(error: Error) {
  if ((error as PhoneError).code === 'late') return error
  const { name, message } = error
  if (name === 'NotAllowedError') return phoneError('refused', message)
  return phoneError(name === 'NotFoundError' ? 'missing' : 'failed', message)
}
