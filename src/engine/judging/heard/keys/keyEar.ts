import type { Scaling } from './firstLayer'
import { KEYS, networkOf } from './network'
import { momentAt, onsetsIn, timeOf } from './onsets'
import { HOP, spectrumOf } from './spectrum'

export interface Strike {
  note: number
  /** Seconds of the recording. */
  time: number
  /** 0 to 1. */
  likely: number
}

/** Which keys of a piano were struck, and when. */
export interface KeyStrikes {
  /** The likeliest strike of a key between two times, or of any that is up to `around` semitones away. */
  likeliest: (note: number, from: number, to: number, around?: number) => Strike
  /** All strikes of some keys that are at least so likely, in their order. */
  all: (notes: number[], enough: number, from?: number, to?: number) => Strike[]
}
/** Listens for the keys of a score on a piano that is out of tune by so many semitones. */
export type KeyEar = (notes: number[], tuning: number) => KeyStrikes

/** The weights are whole numbers of such steps. */
const STEP = 1 / 7000

export const weightsIn = (file: ArrayBuffer) => Float32Array.from(new Int16Array(file), (weight) => STEP * weight)

/** So many moments are looked at to tell loud from soft, two seconds; every so many of them are enough. */
const AROUND = 172
const EVERY = 4
/** The network learned from levels that were put so. */
const [SCALE, SHIFT] = [2.480741, -0.8769183]

/** The lowest key. */
const LOWEST = 21
/** Seconds by which a strike may be heard too early. */
const EXACT = 0.03

/**
 * Hears each key by itself, whatever else sounds. It only listens where something was struck. `onProgress` is told from 0 to
 * 1 how far it has come.
 */
export const keyEar =
  (samples: Float32Array, weights: Float32Array, onProgress = (_part: number) => {}): KeyEar =>
  (notes, tuning) =>
    strikesIn(samples, weights, notes, tuning, onProgress)

function strikesIn(
  samples: Float32Array,
  weights: Float32Array,
  notes: number[],
  tuning: number,
  onProgress: (part: number) => void,
): KeyStrikes {
  const spectrum = spectrumOf(samples, tuning)
  const end = Math.ceil(samples.length / HOP)
  const ranges: { low: number; high: number }[] = []
  const lowest = Math.min(...notes) - LOWEST
  const width = Math.max(...notes) - LOWEST - lowest + 1
  const onsets = onsetsIn(spectrum, end, 3 * lowest)
  /** Of each onset, by key. */
  const known = onsets.map((): Strike[] => [])

  /** By the softest and the loudest tone around a moment. */
  function scalingAt(moment: number): Scaling {
    let [low, high] = [Infinity, -Infinity]
    const first = Math.max(0, Math.floor((moment - AROUND / 2) / EVERY))
    for (let i = first; i * EVERY < Math.min(end, moment + AROUND / 2); i++) {
      const range = (ranges[i] ??= rangeOf(spectrum(i * EVERY)))
      low = Math.min(low, range.low)
      high = Math.max(high, range.high)
    }
    const factor = SCALE / (high - low || 1)
    return { factor, shift: SHIFT - factor * low }
  }

  // beyond its ends the recording goes on as it is there
  const struck = networkOf(weights, (moment) => spectrum(Math.max(0, Math.min(end - 1, moment))), scalingAt)

  /** Listens to an onset for as many keys at once as the score has, since the network sees what lies around them, too. */
  function listen(onset: number, key: number) {
    onProgress(onset / onsets.length)
    const tone = Math.max(0, lowest + width * Math.floor((key - lowest) / width))
    const tones = Math.min(width, KEYS - tone)
    const { moment, moments } = onsets[onset]!
    const likely = struck({ moment, moments, tone, tones })
    for (let one = 0; one < tones; one++) {
      const best = { note: LOWEST + tone + one, time: timeOf(moment), likely: 0 }
      for (let i = 0; i < moments; i++)
        if (likely[i * tones + one]! > best.likely)
          Object.assign(best, { time: timeOf(moment + i), likely: likely[i * tones + one]! })
      known[onset]![tone + one] = best
    }
  }

  function strikeAt(onset: number, note: number): Strike {
    const key = note - LOWEST
    if (!known[onset]![key]) listen(onset, key)
    return known[onset]![key]!
  }

  function* strikesOf(notes: number[], from: number, to: number) {
    const [first, last] = [momentAt(from - EXACT), momentAt(to)]
    const next = onsets.findIndex(({ moment, moments }) => moment + moments > first)
    for (let onset = next; onset >= 0 && onset < onsets.length && onsets[onset]!.moment <= last; onset++)
      for (const note of notes) {
        const strike = strikeAt(onset, note)
        if (strike.time > from - EXACT && strike.time < to) yield strike
      }
  }

  return {
    likeliest(note, from, to, around = 0) {
      let best: Strike = { note, time: from, likely: 0 }
      for (const strike of strikesOf(keysNear(note, around), from, to)) if (strike.likely > best.likely) best = strike
      return best
    },
    all: (notes, enough, from = 0, to = timeOf(end)) =>
      [...strikesOf(notes, from, to)].filter(({ likely }) => likely > enough).sort((a, b) => a.time - b.time),
  }
}

/** Those that a piano has. */
export const keysNear = (note: number, around: number): number[] =>
  Array.from({ length: 2 * around + 1 }, (_, i) => note - around + i).filter(
    (one) => one >= LOWEST && one < LOWEST + KEYS,
  )

function rangeOf(levels: Float32Array) {
  let [low, high] = [Infinity, -Infinity]
  for (const level of levels) {
    low = Math.min(low, level)
    high = Math.max(high, level)
  }
  return { low, high }
}
