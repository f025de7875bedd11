import type { Family, ToneNote } from '../../shared/records'
import { dataDict } from '../../shared/tables/rhythmCells'

const BEATS = 2
const pickOne = <T>(list: readonly T[]) => list[Math.floor(Math.random() * list.length)]!

/** Closes only after a cell of the last family was drawn: it is what the exercise is about. */
function barOf(families: Family[]) {
  const bar: ToneNote[] = []
  let [filled, hasTopic] = [0, false]
  while (filled < BEATS) {
    const family = pickOne(families)
    hasTopic ||= family === families.at(-1)
    const { toneList, duration } = pickOne(dataDict[family])
    const next = filled + 4 / Number(duration)
    if (next > BEATS || (next === BEATS && !hasTopic)) continue
    bar.push(...toneList)
    filled = next
  }
  return [...bar.slice(0, -1), { ...bar.at(-1)!, barLine: '1' as const }]
}

/** Bars of two beats. A line in which nothing sounds is no question. */
function rhythmLine(families: Family[], bars: number): ToneNote[] {
  const line = Array.from({ length: bars }, () => barOf(families)).flat()
  return line.some(({ duration }) => !String(duration).endsWith('r')) ? line : rhythmLine(families, bars)
}

/** So many lines of which no two are alike. */
export function rhythmLines(count: number, families: Family[], bars: number) {
  const lines = new Map<string, ToneNote[]>()
  while (lines.size < count) {
    const line = rhythmLine(families, bars)
    lines.set(JSON.stringify(line), line)
  }
  return [...lines.values()]
}
