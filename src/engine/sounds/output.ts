import { AudioClock } from './audioClock'

/** Where all sound of a document goes. */
export interface Output {
  context: AudioContext
  clock: AudioClock
  input: AudioNode
}

let output: Output | undefined

/** The document's one output, made when it is first needed. */
export function soundOutput(): Output {
  if (output) return output
  if (typeof AudioContext === 'undefined') throw new Error("didn't get audioContext")
  const context = new AudioContext({ latencyHint: 'interactive' })
  wakeOnTap(context)
  return (output = { context, clock: new AudioClock(context), input: softLimit(context) })
}

/** A phone lets sound begin only inside a tap, the first time and after a call. */
function wakeOnTap(context: AudioContext) {
  let hasRun = false
  context.addEventListener('statechange', () => (hasRun ||= context.state === 'running'))
  const wake = () => {
    if (!hasRun || context.state === 'interrupted') void context.resume()
  }
  for (const tap of ['touchend', 'click', 'keydown']) addEventListener(tap, wake, { capture: true, passive: true })
}

/** The loudest sum of sounds that is still bent into range. */
const LOUDEST = 4
/** Below this level nothing changes. */
const CLEAN = 0.7
/** What no sample exceeds: 1 dB below full scale, where small loudspeakers begin to rattle. */
const CEILING = 0.89

/** Loud clicks and full chords are rounded off where they would crackle. It adds no delay, as a compressor would. */
export function softLimit(context: BaseAudioContext, output: AudioNode = context.destination): AudioNode {
  const input = new GainNode(context, { gain: 1 / LOUDEST })
  const half = 4096
  const curve = Float32Array.from({ length: 2 * half + 1 }, (_, i) => {
    const level = (LOUDEST * (i - half)) / half
    const over = Math.abs(level) - CLEAN
    return over < 0 ? level : Math.sign(level) * (CLEAN + (CEILING - CLEAN) * Math.tanh(over / (CEILING - CLEAN)))
  })
  input.connect(new WaveShaperNode(context, { curve })).connect(output)
  return input
}
