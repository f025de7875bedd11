import { expect, it } from 'vitest'
import { SteadyPitch } from './steadyPitch'

const FRAMES = 47 // a second
const tell = (notes: number[]) => {
  const steady = new SteadyPitch()
  return notes.flatMap((note) => steady.next(note) ?? [])
}

it('stands still through a vibrato, and follows another note at once', () => {
  const vibrato = Array.from({ length: FRAMES }, (_, i) => 69 + 0.25 * Math.sin((2 * Math.PI * 5.5 * i) / FRAMES))
  const readings = tell([...vibrato, 71, 71]).slice(9)
  for (const reading of readings.slice(0, -1)) expect(Math.abs(reading - 69)).toBeLessThan(0.04)
  expect(readings.at(-1)).toBe(71)
})

it.each([
  ['an octave too low in the attack', [57, 69, 69], [69]],
  ['a scratch within the note', [69, 69, -1, -1, -1, -1, 69], [69, 69]],
  ['the end of the note', [69, 69, 0, 0, 0, 0, 0, 0, 0, 0, 0], [69, 0, 0]],
])('%s', (_case, notes, readings) => expect(tell(notes)).toEqual(readings))
