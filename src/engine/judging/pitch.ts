/** Pitches are MIDI numbers, with a fraction where they were measured. */

export const _OsmdUtil = {
  semitone: 69,
  middleA: 440,
  /** In Hz. */
  getStandardFrequency: (note: number) => _OsmdUtil.middleA * 2 ** ((note - _OsmdUtil.semitone) / 12),
}

/** Below 0 when nothing sounds. */
export const pitchOf = (frequency: number) =>
  frequency > 1 ? _OsmdUtil.semitone + 12 * Math.log2(frequency / _OsmdUtil.middleA) : -1

/** The same note in any octave, to half a semitone; noise (-1) is the same as noise. */
export const samePitchClass = (a: number, b: number) =>
  a * b > 0 && (a < 0 || (Math.round(2 * a) - Math.round(2 * b)) % 24 === 0)

/** How far a note as played lies from a written one, octaves aside. */
export function subtractOctave(played: number, written: number): number {
  const difference = (played % 12) - (written % 12)
  return difference > 6 ? difference - 12 : difference
}

/** The value that comes most often, the smallest of them. */
export function modeOf(values: number[]): number {
  const counts = new Map<number, number>()
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1)
  const most = Math.max(...counts.values())
  return Math.min(...[...counts.keys()].filter((value) => counts.get(value) === most))
}
