import { createTransform, silentWave } from '@/phone/plugins/soundEngine/fourier'
import type { Frame, Overtone } from '../../listening/frame'
import { pitchOf } from '../pitch'

export const RATE = 48_000
const SIZE = 16_384
/** In Hz; above there is more bow than tone. */
const RANGE = { low: 50, high: 4500 }
/** Softer ones are noise. */
const SOFTEST = 0.02

/** Lets the judge look at the sound behind the frames, where those alone don't tell enough. */
export function overSound(frames: Frame[], samples: Float32Array): Frame[] {
  const look = overtonesIn(samples)
  return frames.map((frame) => ({ ...frame, overtones: (seconds) => look(frame.time, seconds) }))
}

function overtonesIn(samples: Float32Array) {
  const transform = createTransform(SIZE)
  const wave = silentWave(SIZE)
  return (end: number, seconds: number): Overtone[] => {
    const last = Math.round(end * RATE)
    const length = Math.min(SIZE, Math.round(seconds * RATE))
    wave.real.fill(0)
    for (let i = 0; i < length; i++) {
      const fading = 0.5 - 0.5 * Math.cos((2 * Math.PI * (i + 0.5)) / length)
      wave.real[i] = fading * (samples[last - length + i] ?? 0)
    }
    const { real, imaginary } = transform(wave)
    return peaksIn((i) => Math.hypot(real[i]!, imaginary[i]!))
  }
}

/** A tone lies between two places of the spectrum, at the top of a curve through three of them. */
function peaksIn(levelAt: (place: number) => number): Overtone[] {
  const [first, last] = [RANGE.low, RANGE.high].map((frequency) => Math.round((frequency * SIZE) / RATE)) as [
    number,
    number,
  ]
  const tones: Overtone[] = []
  for (let i = first; i <= last; i++) {
    const [before, level, after] = [levelAt(i - 1), levelAt(i), levelAt(i + 1)]
    if (level <= before || level < after) continue
    const [a, b, c] = [Math.log(before), Math.log(level), Math.log(after)]
    const shift = (a - c) / (2 * (a - 2 * b + c))
    tones.push({ pitch: pitchOf(((i + shift) * RATE) / SIZE), level })
  }
  const loudest = Math.max(...tones.map(({ level }) => level))
  return tones.flatMap(({ pitch, level }) => (level > SOFTEST * loudest ? { pitch, level: level / loudest } : []))
}

/** Above a note, in semitones. */
const OVERTONES = Array.from({ length: 10 }, (_, n) => 12 * Math.log2(n + 1))
/** How far an overtone may be off, in semitones. */
const NEAR = 0.2
/** What may have been played in place of a note, in semitones from it. */
const OTHERS = Array.from({ length: 57 }, (_, i) => (i - 28) / 5)
/** Who is farther off plays another note. */
const SAME = 0.5

/**
 * How much more of a sound two notes explain than any two others nearby, as a part of it; below 0 where others explain
 * more. About 0 means that one of the two is not to be heard.
 */
export function fitOf([low, high]: [number, number], overtones: Overtone[]): number {
  const top = high + OVERTONES.at(-1)!
  const heard = overtones.filter(({ pitch }) => pitch < top)
  // loud tones are no more telling than others
  const weights = heard.map(({ level }) => Math.sqrt(level))
  const explainedBy = (note: number) =>
    OTHERS.map((by) => ({
      note: note + by,
      parts: heard.map(({ pitch }, i) => weights[i]! * nearness(pitch, note + by)),
    }))
  const [lows, highs] = [explainedBy(low), explainedBy(high)]

  const best = { asked: 0, other: 0 }
  for (const a of lows)
    for (const b of highs) {
      let sum = 0
      for (let i = 0; i < heard.length; i++) sum += Math.max(a.parts[i]!, b.parts[i]!)
      const isAsked = areNear([a.note, b.note], [low, high]) || areNear([b.note, a.note], [low, high])
      const kind = isAsked ? 'asked' : 'other'
      best[kind] = Math.max(best[kind], sum)
    }
  return (best.asked - best.other) / weights.reduce((sum, weight) => sum + weight, 0)
}

/** Of a tone to the nearest overtone of a note: 1 is on it. */
const nearness = (pitch: number, note: number) =>
  Math.max(...OVERTONES.map((above) => Math.exp(-(((pitch - note - above) / NEAR) ** 2))))

const areNear = (notes: number[], asked: number[]) => notes.every((note, i) => Math.abs(note - asked[i]!) <= SAME)
