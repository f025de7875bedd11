import { add, type Area, type Picture } from './picture'
import { type Spectrum, TONES as HEARD } from './spectrum'

/** What belongs to a tone: the octave below, itself, and its overtones. */
export const RELATED = [-36, 0, 36, 57, 72, 84, 93, 101]

/** The layer sees so many tones around one, each with what belongs to it, and the moments before and after. */
const [MOMENTS, WIDTH, CHANNELS] = [3, 39, 8]
export const FIRST_SIZE = [MOMENTS, WIDTH, RELATED.length, CHANNELS] as const
const NEAR = WIDTH >> 1
/** What belongs to one of them is near another: together they are one stretch of tones. */
const LOWEST = RELATED[0]! - NEAR
const SPAN = RELATED.at(-1)! + NEAR - LOWEST + 1

/** Makes a level in dB what the network learned from, which depends on how loud the music around is. */
export interface Scaling {
  factor: number
  shift: number
}

/**
 * The first layer of the network is most of its work. So it looks at a tone of a moment once, for all strikes around it,
 * and reckons in afterwards how loud the music is there. `tones`: how many it answers for.
 */
export function firstLayer(factors: Float32Array, begin: Float32Array, spectrum: Spectrum, tones: number) {
  const inner = factorsFor(NEAR)
  const outer: Float32Array[] = []
  /** Of each moment; those of a tone that nobody asked for aren't numbers yet. */
  const known: Float32Array[] = []
  const ones = new Float32Array(HEARD).fill(1)
  const shifts = Float32Array.from(
    Array.from({ length: tones }, (_, tone) => [...look(tone, [ones, ones, ones])]).flat(),
  )

  return (area: Area, { factor, shift }: Scaling): Picture => {
    const [first, end] = [area.tone * CHANNELS, (area.tone + area.tones) * CHANNELS]
    const values = new Float32Array(area.moments * (end - first))
    for (let m = 0, at = 0; m < area.moments; m++) {
      const sums = sumsAt(area.moment + m, area)
      for (let i = first; i < end; i++)
        values[at++] = Math.max(0, begin[i % CHANNELS]! + factor * sums[i]! + shift * shifts[i]!)
    }
    return { ...area, channels: CHANNELS, values }
  }

  function sumsAt(moment: number, { tone: first, tones: count }: Area): Float32Array {
    const sums = (known[moment] ??= new Float32Array(tones * CHANNELS).fill(NaN))
    const levels = [moment - 1, moment, moment + 1].map(spectrum)
    for (let tone = first; tone < first + count; tone++)
      if (Number.isNaN(sums[tone * CHANNELS]!)) sums.set(look(tone, levels), tone * CHANNELS)
    return sums
  }

  function look(tone: number, levels: Float32Array[]): Float32Array {
    const isInner = tone >= NEAR && tone < tones - NEAR
    const own = isInner ? inner : (outer[tone] ??= factorsFor(tone))
    const lowest = tone + LOWEST
    const first = Math.max(0, lowest)
    const length = Math.min(HEARD, lowest + SPAN) - first
    const sums = new Float32Array(CHANNELS)
    levels.forEach((level, i) => add(sums, level, first, length, own, (i * SPAN + first - lowest) * CHANNELS))
    return sums
  }

  /** By how far each tone lies from this one, near which there are fewer at the edges. */
  function factorsFor(tone: number): Float32Array {
    const merged = new Float32Array(MOMENTS * SPAN * CHANNELS)
    for (let i = 0; i < MOMENTS; i++)
      for (let t = Math.max(0, NEAR - tone); t < Math.min(WIDTH, tones - tone + NEAR); t++)
        for (const [r, by] of RELATED.entries()) {
          const from = ((i * WIDTH + t) * RELATED.length + r) * CHANNELS
          const to = (i * SPAN + t + by - RELATED[0]!) * CHANNELS
          for (let c = 0; c < CHANNELS; c++) merged[to + c]! += factors[from + c]!
        }
    return merged
  }
}
