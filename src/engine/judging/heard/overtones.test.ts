import { expect, it } from 'vitest'
import { type ChordVerdict, verdictOnChord } from './chord'
import { overSound } from './overtones'
import type { Point } from './sound'

const RATE = 48_000
const FRAME = 1024 / RATE

interface Bowed {
  pitch: number
  level?: number
  /** In seconds. */
  start?: number
}

/** A second of strings, each with the overtones of a bow. */
function soundOf(strings: Bowed[]): Float32Array {
  return Float32Array.from({ length: RATE }, (_, i) => {
    const time = i / RATE
    const levels = strings.map(({ pitch, level = 1, start = 0 }) => {
      const phase = 2 * Math.PI * 440 * 2 ** ((pitch - 69) / 12) * time
      const overtones = Array.from({ length: 12 }, (_, n) => Math.sin((n + 1) * phase + n * n) / (n + 1))
      return time < start ? 0 : level * overtones.reduce((sum, one) => sum + one, 0)
    })
    return levels.reduce((sum, level) => sum + level, 0.02 * Math.sin(i * i))
  })
}

/** What the ear made of it plays no part: no frame has a pitch. */
function verdictOn(notes: number[], strings: Bowed[], from = 0.1, seconds = 0.4): ChordVerdict {
  const frames = Array.from({ length: 46 }, (_, i) => ({
    time: (i + 1) * FRAME,
    frequency: 0,
    confidence: 0,
    volume: 70,
  }))
  const points = overSound(frames, soundOf(strings)).map((frame) => ({ ...frame, pitch: -1 }) as unknown as Point)
  return verdictOnChord(
    notes,
    points.filter(({ time }) => time > from && time <= from + seconds),
    points,
  )
}

it.each<[string, number[], Bowed[], ChordVerdict]>([
  ['a third', [69, 73], [{ pitch: 69 }, { pitch: 73 }], 'right'],
  ['a low sixth, flat, one string softer', [43, 51], [{ pitch: 42.8 }, { pitch: 50.7, level: 0.5 }], 'right'],
  ['a tritone, which no single note below would sound like', [62, 68], [{ pitch: 62 }, { pitch: 68 }], 'right'],
  ['one string a semitone too low', [69, 73], [{ pitch: 69 }, { pitch: 72 }], 'wrong'],
  ['the upper note of an octave too high', [57, 69], [{ pitch: 57 }, { pitch: 70 }], 'wrong'],
  ['both a semitone too high', [69, 73], [{ pitch: 70 }, { pitch: 74 }], 'wrong'],
  ['a third where a sixth is asked', [62, 71], [{ pitch: 62 }, { pitch: 66 }], 'wrong'],
  ['one string alone', [69, 73], [{ pitch: 69 }], 'unheard'],
  ['three notes', [55, 62, 71], [{ pitch: 55 }, { pitch: 62 }, { pitch: 71 }], 'unheard'],
])('tells two strings by their overtones: %s', (_case, notes, strings, verdict) => {
  expect(verdictOn(notes, strings)).toBe(verdict)
})

it('crosses nobody who plays the right ones a little later', () => {
  const late = [
    { pitch: 69, start: 0.45 },
    { pitch: 73, start: 0.45 },
  ]
  expect(verdictOn([69, 73], [{ pitch: 60, level: 0.02 }, { pitch: 65, level: 0.02 }, ...late], 0, 0.4)).toBe('unheard')
})
