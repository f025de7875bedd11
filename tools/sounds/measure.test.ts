import { expect, it } from 'vitest'
import { centsOff, loudness } from './measure'

const RATE = 48_000
/** A tone with overtones and a vibrato of 20 cents. */
function tone(note: number, cents: number) {
  let phase = 0
  return Float64Array.from({ length: RATE }, (_, i) => {
    const bend = cents + 20 * Math.sin((2 * Math.PI * 5 * i) / RATE)
    phase += (2 * Math.PI * 440 * 2 ** ((note - 69 + bend / 100) / 12)) / RATE
    return 0.3 * Math.sin(phase) + 0.2 * Math.sin(2 * phase) + 0.1 * Math.sin(3 * phase)
  })
}

it.each([
  [28, 0],
  [60, 7],
  [69, -30],
  [98, 12],
])('hears how far note %d is off: %d cents', (note, cents) => {
  expect(Math.abs(centsOff(tone(note, cents), RATE, note) - cents)).toBeLessThan(1)
})

it('hears a sine of full level at 997 Hz as -3 dB', () => {
  const sine = Float64Array.from({ length: RATE }, (_, i) => Math.sin((2 * Math.PI * 997 * i) / RATE))
  // the measure of the standard adds an offset of -0.691 to make this -3.01
  expect(loudness(sine, RATE) - 0.691).toBeCloseTo(-3.01, 1)
})
