import type { Step, TempoMap, WrittenNote } from './model'

/** A piece that starts at a step is counted in at the tempo of that step: the first stretch reaches back without end. */
export function tempoFrom(steps: Step[], from = 0): TempoMap {
  const map: TempoMap = []
  for (const { tick, pace } of steps.slice(from))
    if (map.at(-1)?.pace !== pace) map.push({ tick, even: map.length ? toEven(map, tick) : tick, pace })
  return map
}

export function toEven(map: TempoMap, tick: number): number {
  const part = map.findLast((part) => part.tick <= tick) ?? map[0]!
  return part.even + (tick - part.tick) * part.pace
}

export function toTick(map: TempoMap, even: number): number {
  const part = map.findLast((part) => part.even <= even) ?? map[0]!
  return part.tick + (even - part.even) / part.pace
}

/**
 * The pace at a written tick. Factors multiply along the page, not along play, so a repeat is as fast as the first
 * time. Where a score changes its tempo, the number set counts the beats of each bar's own metre.
 */
export function paceOf(notes: WrittenNote[], beatDuration: number): (tick: number) => number {
  // every note of a chord carries its change
  const factors = new Map(notes.flatMap(({ tick, custom }) => (custom?.changeBpm ? [[tick, custom.changeBpm]] : [])))
  if (!factors.size) return () => 1

  const beatTypes = new Map(notes.map(({ tick, currentMeasure }) => [tick, currentMeasure.beatType]))
  return (tick) => {
    const tempo = [...factors].reduce((tempo, [from, factor]) => (from <= tick ? tempo * factor : tempo), 1)
    return beatDuration / (beatTypes.get(tick)! * tempo)
  }
}
