/** Samples per second. An octave below needs half of them, and so on. */
export const RATE = 22_050
/** Samples from one moment to the next. */
export const HOP = 256

/** Three to a semitone, from the lowest key of a piano up. */
export const TONES = 309
const LOWEST = 27.5
const IN_OCTAVE = 36
const OCTAVES = Math.ceil(TONES / IN_OCTAVE)
/** So many swings tell a tone from the next. */
const SWINGS = 1 / (2 ** (1 / IN_OCTAVE) - 1)
/** Silent samples on both sides, for what looks over the edge. */
const MARGIN = 128

const frequencyOf = (tone: number) => LOWEST * 2 ** (tone / IN_OCTAVE)
/** Samples that tell a tone from the next, at the full rate. */
const LENGTHS = Array.from({ length: TONES }, (_, tone) => Math.ceil((SWINGS * RATE) / frequencyOf(tone)))

/** What a tone looks like from the middle on: the real part is the same on both sides, the imaginary one the opposite. */
interface Probe {
  real: Float32Array
  imaginary: Float32Array
}

/** Those of the highest octave; the others look at fewer samples. */
const probesAt = (tuning: number) =>
  Array.from({ length: IN_OCTAVE }, (_, i): Probe => {
    const tone = TONES - IN_OCTAVE + i
    const width = LENGTHS[tone]!
    const turn = (2 * Math.PI * frequencyOf(tone) * 2 ** (tuning / 12)) / RATE
    const window = (k: number) => (1 + Math.cos((2 * Math.PI * k) / width)) / width
    const length = Math.ceil(width / 2)
    return {
      real: Float32Array.from({ length }, (_, k) => window(k) * Math.cos(turn * k)),
      imaginary: Float32Array.from({ length }, (_, k) => window(k) * Math.sin(turn * k)),
    }
  })

/** Takes away what half of the samples can't hold; from its middle on. */
const LOW_PASS = Float32Array.from({ length: 32 }, (_, k) => {
  const x = Math.PI * (k + 0.5)
  return (Math.sin(x / 2) / x) * (0.5 + 0.5 * Math.cos(x / 32))
})

/** Every second sample, with the same margins. */
function halved(samples: Float32Array): Float32Array {
  const length = (samples.length - 2 * MARGIN) >> 1
  const half = new Float32Array(length + 2 * MARGIN)
  for (let i = 0; i < length; i++) {
    const middle = MARGIN + 2 * i
    let sum = 0
    for (let k = 0; k < LOW_PASS.length; k++) sum += LOW_PASS[k]! * (samples[middle - k]! + samples[middle + 1 + k]!)
    half[MARGIN + i] = sum
  }
  return half
}

/** How loud each tone is at a moment, in dB. */
export type Spectrum = (moment: number) => Float32Array

/** `tuning`: how far they all are off, in semitones. */
export function spectrumOf(recording: Float32Array, tuning: number): Spectrum {
  const samples = new Float32Array(recording.length + 2 * MARGIN)
  samples.set(recording, MARGIN)
  const octaves: Float32Array[] = [samples]
  while (octaves.length < OCTAVES) octaves.push(halved(octaves.at(-1)!))
  const probes = probesAt(tuning)
  const known: Float32Array[] = []
  return (moment) => (known[moment] ??= look(moment))

  function look(moment: number) {
    const levels = new Float32Array(TONES)
    for (let tone = 0; tone < TONES; tone++) {
      const below = Math.floor((TONES - 1 - tone) / IN_OCTAVE)
      const octave = octaves[below]!
      const { real, imaginary } = probes[tone - TONES + IN_OCTAVE * (below + 1)]!
      const middle = MARGIN + Math.min(octave.length - 2 * MARGIN, Math.round((moment * HOP) / 2 ** below))
      let x = real[0]! * octave[middle]!
      let y = 0
      for (let k = 1; k < real.length; k++) {
        const before = octave[middle - k]!
        const after = octave[middle + k]!
        x += real[k]! * (after + before)
        y += imaginary[k]! * (after - before)
      }
      levels[tone] = 10 * Math.log10((x * x + y * y) * LENGTHS[tone]! + 1e-10)
    }
    return levels
  }
}
