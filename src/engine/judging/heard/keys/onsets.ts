import { HOP, RATE, type Spectrum, TONES } from './spectrum'

/** Moments before and after, between which a struck string grows loud. */
const GAP = 3
/** By how many dB all tones grow louder on the average: a soft note has few of them. */
const RISE = 2
/** In dB below the loudest tone: what is softer is the room. */
const ROOM = 60
/** Moments before and after such a rise in which the key may be struck. */
const NEAR = 1
/** A key may be struck again after so many moments. */
const LONGEST = 14

interface Onset {
  moment: number
  moments: number
}

/** When something was struck, and a little more often. `lowest`: the tone from which on it counts. */
export function onsetsIn(spectrum: Spectrum, end: number, lowest: number): Onset[] {
  let loudest = -Infinity
  for (let moment = 0; moment < end; moment++)
    for (const level of spectrum(moment)) if (level > loudest) loudest = level

  const rises = Float32Array.from({ length: end }, (_, moment) => {
    const before = spectrum(Math.max(0, moment - GAP))
    const after = spectrum(Math.min(end - 1, moment + GAP))
    let sum = 0
    for (let tone = lowest; tone < TONES; tone++)
      sum += Math.max(0, after[tone]! - Math.max(before[tone]!, loudest - ROOM))
    return sum / (TONES - lowest)
  })
  const onsets: Onset[] = []
  for (let moment = 0; moment < end; moment++) {
    if (!rises.subarray(Math.max(0, moment - NEAR), moment + NEAR + 1).some((rise) => rise > RISE)) continue
    const last = onsets.at(-1)
    if (last && last.moment + last.moments === moment && last.moments < LONGEST) last.moments++
    else onsets.push({ moment, moments: 1 })
  }
  return onsets
}

export const momentAt = (time: number) => Math.round((time * RATE) / HOP)
export const timeOf = (moment: number) => (moment * HOP) / RATE
