import { expect, it } from 'vitest'
import { FollowPitchDetect } from './followPitchDetect'
import { readNotes } from './readings'

it('ends a note where only noise goes on, however loud', () => {
  const tracker = new FollowPitchDetect()
  const readings: number[] = []
  const endFrame = readNotes(tracker, (reading) => readings.push(reading))
  const note = Array<number>(20).fill(440)
  const noise = Array.from({ length: 20 }, (_, i) => [90, 3000, 200, 900, 5000, 510][i % 6]!)
  for (const [i, frequency] of [...note, ...noise].entries()) {
    tracker.soundProc_do({ time: 21 * i, frequency, confidence: 0.9, volume: 70 })
    endFrame()
  }
  expect(readings).toContain(69)
  expect(readings.at(-1)).toBe(0)
})
