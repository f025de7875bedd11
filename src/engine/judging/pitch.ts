/** Pitches are MIDI numbers, with a fraction where they were measured. */

export const _OsmdUtil = {
  semitone: 69,
  middleA: 440,
  /** In Hz. */
  getStandardFrequency: (note: number) => _OsmdUtil.middleA * 2 ** ((note - _OsmdUtil.semitone) / 12),
}

/** With less confidence a frame holds no note. */
export const PITCHED = 0.45

/** Below 0 when nothing sounds. */
export const pitchOf = (frequency: number) =>
  frequency > 1 ? _OsmdUtil.semitone + 12 * Math.log2(frequency / _OsmdUtil.middleA) : -1

/** How many half semitones lie between two notes, octaves aside. */
const halvesApart = (a: number, b: number) => {
  const halves = Math.abs(Math.round(2 * a) - Math.round(2 * b)) % 24
  return Math.min(halves, 24 - halves)
}

/** The same note in any octave; noise (-1) is the same as noise. */
export const samePitchClass = (a: number, b: number) => a * b > 0 && (a < 0 || halvesApart(a, b) === 0)

/** The same, or what wavers between it and its neighbour. */
export const nearPitchClass = (a: number, b: number) => a > 0 && b > 0 && halvesApart(a, b) <= 1

/** How far a note as played lies from a written one, octaves aside. */
export function subtractOctave(played: number, written: number): number {
  const difference = (played % 12) - (written % 12)
  return difference > 6 ? difference - 12 : difference
}

/** The value that comes most often, the smallest of them. For a handful of values. */
export function modeOf(values: number[]): number {
  let [mode, most] = [0, 0]
  for (const value of values) {
    let count = 0
    for (const other of values) if (other === value) count++
    if (count > most || (count === most && value < mode)) [mode, most] = [value, count]
  }
  return mode
}

export const middleOf = (sorted: number[]) => sorted[Math.round((sorted.length - 1) / 2)]
