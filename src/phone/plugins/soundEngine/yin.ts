import { createTransform, silentWave } from './fourier'

/**
 * A dip counts as deep that comes so close to the deepest one; samples are coarse for high notes, whose dips lose depth.
 * Measured on every note of the app's own instruments, in quiet and in noise: with a wider margin the bassoon's middle is
 * heard an octave up, with a narrower one clarinets an octave down. Where two notes sound, none is deep, and each is
 * full of shallow dips.
 */
const isDeep = ({ lag, depth }: Dip, deepest: number) =>
  depth <= deepest + Math.min(1.5 * deepest, 0.08) + 0.005 + 0.5 / lag
/** A period is measured over as many of its like as this holds, since samples are coarse for high notes. */
const SPAN = 200

interface Dip {
  lag: number
  depth: number
}

export interface Period {
  /** In samples. */
  length: number
  /** How unlike neighbouring periods are: from 0, the same, to about 1, noise. */
  difference: number
}

interface Reach {
  /** Samples that are looked at, a power of two. */
  size: number
  /** Of the newest: what is compared with the samples before. */
  window: number
  /** Of a period. */
  shortest: number
  longest: number
}

/** Finds the period of a sound with the YIN method (de Cheveigné and Kawahara, 2002). */
export function createYin({ size, window, shortest, longest }: Reach) {
  const transform = createTransform(size)
  const sound = silentWave(size)
  const product = silentWave(size)
  const newestFirst = new Float32Array(size)
  const differences = new Float64Array(longest + 2)
  const normalised = new Float64Array(longest + 2).fill(1)

  /** Adds up the window times what follows each lag later, for all lags at once. */
  function correlate(samples: Float32Array): Float64Array {
    sound.real.set(samples.subarray(0, window))
    sound.imaginary.set(samples)
    const { real, imaginary } = transform(sound)
    for (let i = 0; i < size; i++) {
      const j = (size - i) % size
      // the transforms of the window alone (a) and of everything (b), twice as large
      const ar = real[i]! + real[j]!
      const ai = imaginary[i]! - imaginary[j]!
      const br = imaginary[i]! + imaginary[j]!
      const bi = real[j]! - real[i]!
      product.real[i] = (ar * br + ai * bi) / (4 * size)
      product.imaginary[i] = (ai * br - ar * bi) / (4 * size)
    }
    return transform(product).real
  }

  function compare(samples: Float32Array) {
    const products = correlate(samples)
    let energy = 0
    for (let i = 0; i < window; i++) energy += samples[i]! ** 2
    let later = energy
    let sum = 0
    for (let lag = 1; lag < differences.length; lag++) {
      later += samples[lag + window - 1]! ** 2 - samples[lag - 1]! ** 2
      differences[lag] = energy + later - 2 * products[lag]!
      sum += differences[lag]!
      normalised[lag] = sum > 0 ? (differences[lag]! * lag) / sum : 1
    }
  }

  /** The bottom of the dip at a lag, which lies between two samples; nothing where there is no dip. */
  function dipAt(lag: number, curve = normalised): Dip | undefined {
    const at = curve[lag]!
    const before = curve[lag - 1]! - at
    const after = curve[lag + 1]! - at
    if (before < 0 || after <= 0) return
    const shift = (before - after) / (2 * (before + after))
    return { lag: lag + shift, depth: Math.max(0, at - ((before + after) * shift ** 2) / 2) }
  }

  /** The period's multiples give dips as deep as its own; its half, in a sound full of overtones, comes close. */
  function firstDeepDip() {
    const dips = []
    for (let lag = shortest; lag <= longest; lag++) {
      const dip = dipAt(lag)
      if (dip) dips.push(dip)
    }
    const deepest = Math.min(...dips.map(({ depth }) => depth))
    const first = dips.find((dip) => isDeep(dip, deepest))
    return first && { first, others: othersIn(dips, first) }
  }

  /** The period over several of its like. */
  function refine(length: number): number {
    for (let periods = 2; periods * length < Math.min(SPAN, longest); periods *= 2) {
      const around = Math.round(periods * length)
      const dip = dipAt(around, differences) ?? dipAt(around - 1, differences) ?? dipAt(around + 1, differences)
      if (!dip) break
      length = dip.lag / periods
    }
    return length
  }

  return function findPeriod(samples: Float32Array): Period & { others: Period[] } {
    // backwards, so that a new note is heard before the last one has left
    for (let i = 0; i < size; i++) newestFirst[i] = samples[size - 1 - i]!
    compare(newestFirst)
    const found = firstDeepDip()
    if (!found) return { length: 0, difference: 1, others: [] }
    const { first, others } = found
    return { length: refine(first.lag), difference: first.depth, others }
  }
}

/** Less clear ones are no note. */
const CLEAR = 0.4
/** A multiple of a period says nothing new, unless it is as much clearer. */
const CLEARER = 0.03

/** What else may sound: without the multiples of what is there already. */
function othersIn(dips: Dip[], first: Dip): Period[] {
  const others: Dip[] = []
  for (const dip of dips)
    if (dip !== first && dip.depth < CLEAR && ![first, ...others].some((other) => isMultiple(dip, other)))
      others.push(dip)
  return others.map(({ lag, depth }) => ({ length: lag, difference: depth }))
}

function isMultiple({ lag, depth }: Dip, other: Dip): boolean {
  const times = Math.round(lag / other.lag)
  return times > 1 && Math.abs(lag / other.lag - times) < 0.03 * times && depth > other.depth - CLEARER
}
