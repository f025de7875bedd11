import { expect, it } from 'vitest'
import { getNoteByPosition, getPositionByNote, getSignLineClef, snap, stepAt } from './geometry'

it.each([
  ['treble', 'B4', 0],
  ['treble', 'C5', -5],
  ['treble', 'C4', 30],
  ['treble', 'A3', 40],
  ['treble', 'E6', -50],
  ['bass', 'D3', 0],
  ['bass', 'C4', -30],
  ['alto', 'C4', 0],
  ['mezzo-soprano', 'E4', 0],
])('finds the place of a note, and back: %s %s', (clef, name, position) => {
  const { sign, line } = getSignLineClef(clef)
  expect(getPositionByNote(name, sign, line)).toBe(position)
  expect(getNoteByPosition(position, sign, line)).toBe(name)
})

it('puts a touch on the nearest step', () => {
  expect([100, 83, 90].map((y) => snap(y, 1.5))).toEqual([7.5, -0, 0])
  // a finger may miss each step by a little less than half of the next
  const steps = Array.from({ length: 21 }, (_, i) => (i - 10) * 7.5)
  for (const miss of [-3.6, 0, 3.6])
    expect(steps.map((y) => stepAt(90 + y + miss, 1.5) + 0)).toEqual(steps.map((y) => y + 0))
})
