import { likeness, loudness } from './measure.ts'

export interface Recording {
  samples: Float64Array
  /** Long notes go on from here when they reach `loopEnd`; positions in samples. */
  loopStart?: number
  loopEnd?: number
}

/** A bow or a breath begins slowly; a player who follows the beat wants the note by then. */
const SPEAKS = 0.35
const FADE_IN = 0.004
const JOIN = 0.06
/** Sound past the loop's end, so that what reads or converts the samples there finds it going on. */
const SPILL = 0.01
const LOUDNESS = -20

/** A note that lasts as long as it is blown or bowed. */
export function sustained(sound: Float64Array, rate: number, note: number): Recording {
  const level = levels(sound, rate, Math.max(0.02, 2 / frequency(note)))
  const steady = median(level.subarray(0.5 * rate, 1.5 * rate))
  const start = Math.max(0, level.findIndex((now) => now > SPEAKS * steady))
  // even from the first moment, for the ear and for the loop
  const even = sound.subarray(start).map((x, i) => x * Math.min(steady / level[start + i]!, 1 / SPEAKS))
  return levelled(loop(fadedIn(even, rate), rate, { from: 0.3, ends: [0.85, 0.95, 1.05], shortest: 0.3 }), rate)
}

function levelled({ samples, ...loop }: Recording, rate: number): Recording {
  const gain = 10 ** ((LOUDNESS - loudness(samples.subarray(0.1 * rate, loop.loopEnd), rate)) / 20)
  return { samples: samples.map((x) => x * gain), ...loop }
}

/** Finds the two places that are most alike, and lets the end grow into what comes before the start. */
function loop(
  sound: Float64Array,
  rate: number,
  { from, ends, shortest }: { from: number; ends: number[]; shortest: number },
): Recording {
  const join = Math.round(JOIN * rate)
  let best = { likeness: -1, start: 0, end: 0 }
  for (const end of ends.map((seconds) => Math.round(seconds * rate)))
    for (let start = Math.round(from * rate); start < end - shortest * rate; start++) {
      const alike = likeness(sound, start - join, end - join, join)
      if (alike > best.likeness) best = { likeness: alike, start, end }
    }
  const { start, end } = best
  const samples = sound.slice(0, end + Math.round(SPILL * rate))
  for (let i = 0; i < join; i++) {
    const share = (i + 1) / join
    samples[end - join + i] = sound[end - join + i]! * (1 - share) + sound[start - join + i]! * share
  }
  for (let i = end; i < samples.length; i++) samples[i] = sound[start + i - end]!
  return { samples, loopStart: start, loopEnd: end }
}

const fadedIn = (sound: Float64Array, rate: number) => sound.map((x, i) => x * Math.min(1, (i + 1) / (FADE_IN * rate)))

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

const median = (values: Float64Array) => values.slice().sort()[values.length >> 1]!
const frequency = (note: number) => 440 * 2 ** ((note - 69) / 12)
