/** How notes of a preset that is marked `fades` die away: seconds after the start, and the level reached by then. */
export const FADE: [seconds: number, level: number][] = [
  [0, 1],
  [0.5, 1],
  [2, 0.5],
  [5, 0],
]

export function fadeAt(seconds: number): number {
  const next = FADE.findIndex(([time]) => time > seconds)
  if (next < 0) return 0
  const [[from, high], [to, low]] = [FADE[next - 1]!, FADE[next]!]
  return high + ((low - high) * (seconds - from)) / (to - from)
}
