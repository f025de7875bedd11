import { fadeAt } from '../../src/engine/sounds/fade.ts'
import { likeness, loudness } from './measure.ts'

/** Places count samples. */
export interface Recording {
  samples: Float64Array
  /** Long notes go on from here when they reach the end. */
  loop?: number
  end: number
}

export type Shape = keyof typeof SHAPES

const LOUDNESS = -20
const HIT_PEAK = 0.35
/** A bow or a breath begins softly; whoever plays with the beat wants to hear the note by then. */
const SPEAKS = 0.35
/** Seconds in which the end of a loop grows into what comes before its start. */
const JOIN = 0.06
/** Seconds past the end, so that what converts the samples finds the sound going on. */
const SPILL = 0.01

export const SHAPES = {
  /** Lasts as long as it is blown or bowed. */
  sustained(sound: Float64Array, rate: number, note: number): Recording {
    const level = levels(sound, rate, Math.max(0.02, 2 / frequency(note)))
    const steady = median(level.subarray(0.5 * rate, 1.5 * rate))
    const start = level.findIndex((now) => now > SPEAKS * steady)
    const even = sound.subarray(start).map((x, i) => x * Math.min(steady / level[start + i]!, 1 / SPEAKS))
    const recording = looped(fadedIn(even, rate, 0.004), rate, { from: 0.3, ends: [0.85, 0.95, 1.05] })
    return scaled(recording, gainTo(recording.samples.subarray(0.1 * rate, recording.end), rate))
  },

  /** Dies away by itself. */
  struck(sound: Float64Array, rate: number): Recording {
    const natural = fromAttack(sound, rate)
    const end = Math.min(silentFrom(natural, rate), 2 * rate)
    const samples = natural.slice(0, end).map((x, i) => x * Math.min(1, (end - i) / (0.02 * rate)))
    return scaled({ samples, end }, gainTo(natural.subarray(0, 0.3 * rate), rate))
  },

  /** Dies away for longer than its recording. The player fades such notes; what that takes is given here. */
  held(sound: Float64Array, rate: number, note: number): Recording {
    if (silentFrom(fromAttack(sound, rate), rate) < 2 * rate) {
      const { samples, end } = SHAPES.struck(sound, rate)
      return { samples: samples.map((x, i) => x / fadeAt(i / rate)), end }
    }
    const natural = fromAttack(sound, rate).subarray(0, 2.1 * rate)
    const level = levels(natural, rate, Math.max(0.05, 4 / frequency(note)))
    const tail = 1.5 * rate
    const even = natural.map((x, i) => {
      return i < tail ? x / fadeAt(i / rate) : (x * level[tail]!) / level[i]! / fadeAt(tail / rate)
    })
    return scaled(looped(even, rate, { from: 1.6, ends: [1.95, 2.05] }), gainTo(natural.subarray(0, 0.3 * rate), rate))
  },

  /** A drum or a click: too short to have a loudness, so its peak is set instead. */
  hit(sound: Float64Array, rate: number): Recording {
    const recording = SHAPES.struck(sound, rate)
    return scaled(recording, HIT_PEAK / peakOf(recording.samples))
  },
}

/** Finds the two places that are most alike, and joins them. */
function looped(sound: Float64Array, rate: number, { from, ends }: { from: number; ends: number[] }): Recording {
  const join = Math.round(JOIN * rate)
  let best = { alike: -1, loop: 0, end: 0 }
  for (const end of ends.map((seconds) => Math.round(seconds * rate)))
    for (let loop = Math.round(from * rate); loop < end - 0.3 * rate; loop++) {
      const alike = likeness(sound, loop - join, end - join, join)
      if (alike > best.alike) best = { alike, loop, end }
    }
  const { loop, end } = best
  const samples = sound.slice(0, end + Math.round(SPILL * rate))
  for (let i = 1 - join; i <= 0; i++) {
    const share = 1 + i / join
    samples[end + i] = sound[end + i]! * (1 - share) + sound[loop + i]! * share
  }
  for (let i = 1; end + i < samples.length; i++) samples[end + i] = sound[loop + i]!
  return { samples, loop, end }
}

function fromAttack(sound: Float64Array, rate: number): Float64Array {
  const threshold = peakOf(sound) * 0.08
  const start = sound.findIndex((x) => Math.abs(x) > threshold) - 0.001 * rate
  return fadedIn(sound.subarray(Math.max(0, start)), rate, 0.001)
}

const fadedIn = (sound: Float64Array, rate: number, seconds: number) =>
  sound.map((x, i) => x * Math.min(1, (i + 1) / (seconds * rate)))

/** The sample from which a sound is 50 dB below its loudest. */
function silentFrom(sound: Float64Array, rate: number): number {
  const level = levels(sound, rate, 0.05)
  const silence = peakOf(level) / 300
  const last = level.findLastIndex((now) => now > silence)
  return last + 1
}

const gainTo = (sound: Float64Array, rate: number) => 10 ** ((LOUDNESS - loudness(sound, rate)) / 20)
const scaled = (recording: Recording, gain: number) => ({
  ...recording,
  samples: recording.samples.map((x) => x * gain),
})

/** The level around every sample. */
function levels(sound: Float64Array, rate: number, seconds: number): Float64Array {
  const half = Math.round((seconds * rate) / 2)
  const sums = new Float64Array(sound.length + 1)
  sound.forEach((x, i) => (sums[i + 1] = sums[i]! + x * x))
  return sound.map((_, i) => {
    const [a, b] = [Math.max(0, i - half), Math.min(sound.length, i + half)]
    return Math.sqrt((sums[b]! - sums[a]!) / (b - a))
  })
}

const peakOf = (sound: Float64Array) => sound.reduce((most, x) => Math.max(most, Math.abs(x)), 0)
const median = (values: Float64Array) => values.slice().sort()[values.length >> 1]!
const frequency = (note: number) => 440 * 2 ** ((note - 69) / 12)
