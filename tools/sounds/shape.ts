import { fadeAt } from '../../src/engine/sounds/fade.ts'
import { likeness, loudness } from './measure.ts'

export interface Recording {
  samples: Float64Array
  /** Long notes go on from here when they reach the end. */
  loop?: number
  /** In samples, like `loop`. */
  end: number
}

const LOUDNESS = -20
/** A bow or a breath begins softly; whoever plays with the beat wants to hear the note by then. */
const SPEAKS = 0.35
/** Seconds in which the end of a loop grows into what comes before its start. */
const JOIN = 0.06
/** Seconds past the end, so that what converts the samples finds the sound going on. */
const SPILL = 0.01

/** A note that lasts as long as it is blown or bowed. */
export function sustained(sound: Float64Array, rate: number, note: number): Recording {
  const level = levels(sound, rate, Math.max(0.02, 2 / frequency(note)))
  const steady = median(level.subarray(0.5 * rate, 1.5 * rate))
  const start = level.findIndex((now) => now > SPEAKS * steady)
  const even = sound.subarray(start).map((x, i) => x * Math.min(steady / level[start + i]!, 1 / SPEAKS))
  const recording = looped(fadedIn(even, rate, 0.004), rate, { from: 0.3, ends: [0.85, 0.95, 1.05] })
  return scaled(recording, gainTo(recording.samples.subarray(0.1 * rate, recording.end), rate))
}

/** A note that is struck or plucked and dies away. With `held` the player fades it too: what it takes is given here. */
export function struck(sound: Float64Array, rate: number, note: number, held: boolean): Recording {
  const threshold = peakOf(sound) * 0.03
  const start = Math.max(0, sound.findIndex((x) => Math.abs(x) > threshold) - 0.001 * rate)
  const natural = fadedIn(sound.subarray(start), rate, 0.001)
  const gain = gainTo(natural.subarray(0, 0.3 * rate), rate)
  const level = levels(natural, rate, Math.max(0.05, 4 / frequency(note)))
  const loudest = peakOf(level)
  const isSilent = (now: number, i: number) => i > 0.05 * rate && now < loudest / 300
  const silent = level.findIndex(isSilent)

  if (!held || (silent >= 0 && silent < 2 * rate)) {
    const end = silent < 0 ? 2 * rate : silent
    const samples = natural.slice(0, end).map((x, i) => x * Math.min(1, (end - i) / (0.02 * rate)))
    return scaled({ samples: held ? samples.map((x, i) => x / fadeAt(i / rate)) : samples, end }, gain)
  }
  const tail = 1.5 * rate
  const even = natural.subarray(0, 2.1 * rate).map((x, i) => {
    return (x / fadeAt(Math.min(i, tail) / rate)) * (i > tail ? level[tail]! / level[i]! : 1)
  })
  return scaled(looped(even, rate, { from: 1.6, ends: [1.95, 2.05] }), gain)
}

/** A click is measured by its peak. */
export function click(sound: Float64Array, rate: number): Recording {
  const recording = struck(sound, rate, 90, false)
  return scaled(recording, 0.25 / peakOf(recording.samples))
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

const gainTo = (sound: Float64Array, rate: number) => 10 ** ((LOUDNESS - loudness(sound, rate)) / 20)
const scaled = (recording: Recording, gain: number) => ({
  ...recording,
  samples: recording.samples.map((x) => x * gain),
})
const fadedIn = (sound: Float64Array, rate: number, seconds: number) =>
  sound.map((x, i) => x * Math.min(1, (i + 1) / (seconds * rate)))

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
