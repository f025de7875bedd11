import { readFileSync } from 'node:fs'
import { afterAll, describe, expect, it } from 'vitest'
import { BASIC_TRAIN } from '../../src/data/basicTrain'
import { Engraver } from './engrave/engraver'
import { midiOf } from './pitch'
import { barLength, type Note } from './sheet'
import { drawExercise, sheetOf } from './training'

const engraver = new Engraver()
afterAll(() => engraver.close())
/** What can be played without moving the slide, in semitones above the lowest note of its position. */
const PARTIALS = [12, 19, 24, 28, 31, 36, 38, 40]
const LOWEST = 34

const positionsOf = (notes: Note[]) =>
  [0, 1, 2, 3, 4, 5, 6].filter((position) =>
    notes.every(({ pitches: [pitch] }) => PARTIALS.includes(midiOf(pitch!) - LOWEST + position)),
  )

/** Notes between two that fulfil the condition. */
const split = (notes: Note[], isEnd: (note: Note) => boolean) => {
  const parts: Note[][] = [[]]
  for (const note of notes)
    if (isEnd(note)) parts.push([])
    else parts.at(-1)!.push(note)
  return parts.filter((part) => part.length)
}

describe.each([
  ['primary', { tone: 5.1, air: 5.9 }],
  ['middle', { tone: 7.2, air: 7.2 }],
  ['senior', { tone: 7.2, air: 9.8 }],
])('the level %s', (level, longest) => {
  const { items } = BASIC_TRAIN[level]!
  const exercises = items.map((item) => ({ ...item, ...sheetOf(item) }))

  it('is drawn as it is written', async () => {
    const drawn = await Promise.all(items.map((item) => drawExercise(item, engraver)))
    const kept = readFileSync(`public/static/basicTrain/${level}.json`, 'utf8')
    expect(JSON.stringify(drawn) === kept, 'run tools/basicTrain.ts').toBe(true)
  })

  it('has full bars, and lets nobody run out of breath', () => {
    const breaths = { tone: 0, air: 0 }
    for (const { bars, bpm } of exercises) {
      expect(new Set(bars.map(barLength))).toEqual(new Set([1]))
      const notes = bars.flatMap(({ staves }) => staves[0]!)
      for (const phrase of split(notes, ({ pitches }) => !pitches.length)) {
        const kind = phrase[0]!.air ? 'air' : 'tone'
        const seconds = phrase.reduce((sum, { length }) => sum + length, 0) * (240 / bpm)
        breaths[kind] = Math.max(breaths[kind], Number(seconds.toFixed(1)))
      }
    }
    expect(breaths).toEqual(longest)
  })

  it('leaves the slide where it is through every lip slur', () => {
    const slurred = exercises.filter(({ scoreTitle }) => /^(唇连音|柔韧)/.test(scoreTitle))
    const notes = slurred.flatMap(({ bars }) => bars.flatMap(({ staves }) => staves[0]!))
    const slurs = split(notes, ({ pitches }) => !pitches.length)
    expect(slurs.length).toBeGreaterThan(6)
    for (const slur of slurs) expect(positionsOf(slur)).not.toEqual([])
  })
})
