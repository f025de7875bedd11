import { describe, expect, it } from 'vitest'
import { linkScore } from '@/engine/score/link'
import { CROTCHETS, sampleScore, type SampleNote } from '@/engine/score/sample'
import { bottomOf, pageTop, placeOf, roomBelow, stepAt } from './places'

/** Bars 40 wide, two a line, lines 20 apart; notes 10 apart from the start of their bar. */
function page(bars: SampleNote[][], playQueue?: number[]) {
  const lineOf = (bar: number) => Math.floor(bar / 2)
  const left = (bar: number) => (bar % 2) * 40
  const noSteps = { startStepIndex: 0, endStepIndex: 0 }
  return linkScore(
    sampleScore({
      bars: bars.map((notes, bar) =>
        notes.map(([pitch, length], i) => [
          pitch,
          length,
          { x: left(bar) + i * 10, y: 20 * lineOf(bar) + 17, width: 2 },
        ]),
      ),
      changes: Object.fromEntries(
        bars.map((_, bar) => [
          bar,
          { x: left(bar), y: 20 * lineOf(bar) + 17, width: 40, height: 7, currentLineIndex: lineOf(bar) },
        ]),
      ),
      lineInfo: Array.from({ length: lineOf(bars.length - 1) + 1 }, (_, lineNo) => ({
        lineNo,
        y: 20 * lineNo + 17,
        height: 7,
        startMeasureIndex: 2 * lineNo,
        endMeasureIndex: 2 * lineNo + 1,
        ...noSteps,
      })),
      ...(playQueue && { playQueue: playQueue.map((no) => ({ no })) }),
    }),
  )
}

describe('the cursor', () => {
  it.each([
    ['on a note', 2, 20],
    ['halfway to the next one', 1.5, 15],
    ['after the last note of a bar, on the way to its end', 3.5, 35],
    ['at the start of the next line', 8, 0],
  ])('%s', (_where, position, x) => {
    expect(placeOf(page([CROTCHETS, CROTCHETS, CROTCHETS]), position)?.x).toBe(x)
  })

  it('goes on to the end of a bar that is repeated at once', () => {
    expect(placeOf(page([CROTCHETS], [0, 0]), 3.5)?.x).toBe(35)
  })

  it('starts at the first note beside a rest in the middle of the bar', () => {
    const score = page([CROTCHETS])
    score.stepQueue.steps[0]!.notes.unshift({ ...score.stepQueue.steps[0]!.notes[0]!, halfTone: 0, x: 20 })
    expect(placeOf(score, 0)?.x).toBe(0)
  })
})

describe('a tap', () => {
  const score = page([[[60, 1]], CROTCHETS, CROTCHETS, CROTCHETS], [0, 1, 0, 1, 2, 3])
  it.each([
    ['on a note that is repeated: its first time', 61, 20, 3],
    ['late in a bar with one long note: not the next bar', 38, 20, 0],
    ['just below a line', 61, 27, 3],
    ['just above the next one', 11, 34, 11],
    ['beside the music', 95, 40, 17],
  ])('%s', (_where, x, y, step) => {
    expect(stepAt(score, { x, y })).toBe(step)
  })
})

it.each([
  ['all at once', 200, [2, 2, 2, 2]],
  ['two lines a page', 56, [2, 2, 50, 50]],
  ['less than a line', 10, [2, 30, 50, 70]],
])('turns the page when a line and the room below it are cut off: %s', (_screen, extent, tops) => {
  const score = page(Array.from({ length: 8 }, () => CROTCHETS))
  expect(score.lineInfo.map((line) => pageTop(score, line, extent))).toEqual(tops)
})

it('begins no page with the sung names of the line before', () => {
  const score = page(Array.from({ length: 8 }, () => CROTCHETS))
  const [above, line] = score.lineInfo.slice(1)
  const names = bottomOf(above!) + roomBelow(score, above!) / 2
  expect(pageTop(score, line!, 10, true)).toBeGreaterThan(names)
})
