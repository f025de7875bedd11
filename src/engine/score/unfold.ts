import { endOf, type Measure, type PlayMeasure, type Step, type StepNote, type WrittenNote } from './model'

/** A rest of many bars is played as this many whole notes. */
const LONGEST_REST = 2

/** Lays the bars end to end as they are played; each time a bar comes it has steps of its own. */
export function unfold(bars: Measure[], notes: WrittenNote[], order: number[], paceAt: (tick: number) => number) {
  const moments = momentsOf(notes)
  const steps: Step[] = []
  let start = Math.min(...notes.map(({ tick }) => tick))

  const playMeasureInfo = order.map((no, playMeasureIdx) => {
    if (!bars[no]) throw new Error(`the score has no bar ${no}`)
    const bar: PlayMeasure = { ...bars[no], playMeasureIdx }
    const own = moments.get(no) ?? []
    const first = own[0]?.tick ?? 0
    const played = own.map(({ tick, notes }, i) => {
      const place = { stepNo: steps.length + i, measureId: no, playMeasureIdx }
      const step: Step = { ...place, tick: start + tick - first, pace: paceAt(tick), notes: [] }
      step.notes = notes.map((note) => playNote(note, step, bar))
      return step
    })
    steps.push(...played)
    bar.startStep = played[0]
    bar.endStep = played.at(-1)
    if (bar.endStep) start = endOf(bar.endStep)
    return bar
  })
  return { playMeasureInfo, steps }
}

interface Moment {
  tick: number
  notes: WrittenNote[]
}

/** What begins together, by bar. */
function momentsOf(notes: WrittenNote[]): Map<number, Moment[]> {
  const byTick = new Map<number, Moment>()
  for (const note of notes) {
    const moment = byTick.get(note.tick)
    if (moment) moment.notes.push(note)
    else byTick.set(note.tick, { tick: note.tick, notes: [note] })
  }
  const byBar = new Map<number, Moment[]>()
  for (const moment of [...byTick.values()].sort((a, b) => a.tick - b.tick)) {
    const bar = moment.notes[0]!.currentMeasure.measureNo
    byBar.set(bar, [...(byBar.get(bar) ?? []), moment])
  }
  return byBar
}

function playNote(note: WrittenNote, step: Step, bar: PlayMeasure): StepNote {
  const isLongRest = !note.halfTone && note.realValue > LONGEST_REST
  const realValue = isLongRest ? LONGEST_REST : note.realValue
  return {
    ...note,
    tick: step.tick,
    currentStep: step,
    currentPlayMeasure: bar,
    realValue,
    playRealValue: realValue,
    ...(isLongRest && { isLongRest, srcRealValue: note.realValue }),
  }
}
