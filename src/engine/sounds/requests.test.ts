import { expect, it } from 'vitest'
import type { SoundRequest } from './contract'
import { notesFor } from './requests'

const quarter = { note: 60, duration: 0.5, gain: 10, realValue: 0.25 }

it('turns clicks, notes, rests and breaths into sounds', () => {
  const sounds: SoundRequest[] = [
    { note: 'metro--len1di', gain: 1 },
    { note: 'metro--len1da', gain: 1 },
    quarter,
    { ...quarter, note: 0 },
    { ...quarter, note: 1200 },
  ]
  expect(notesFor('Horn', sounds)).toEqual([
    { preset: 'Metro_da', pitch: 76, seconds: 0.3, volume: 1.8 },
    { preset: 'Metro_di', pitch: 81, seconds: 0.012, volume: 0.54 },
    { preset: 'Metro_da', pitch: 71, seconds: 0.3, volume: 1.8 },
    { preset: 'Metro_di', pitch: 76, seconds: 0.012, volume: 0.54 },
    { preset: 'Horn', pitch: 60, seconds: 0.5, volume: 1.8 },
    { preset: 'Breath', pitch: 1200, seconds: 0.5, volume: 1.8 },
  ])
})

it.each([
  ['Horn', 1.8, 1.8],
  ['Percussion', 1, 2],
  ['ClassicalGuitar', 1.2, 0.9],
  ['FolkGuitar', 1.2, 0.9],
])('sets the volumes of %s: clicks %d, notes %d, and the same count-in for all', (instrument, click, note) => {
  const clicks = [false, true].map((countsIn) => ({ note: 'metro--len1da' as const, gain: 1, countsIn }))
  const sounds = notesFor(instrument, [...clicks, quarter]).filter(({ preset }) => preset !== 'Metro_di')
  expect(sounds.map(({ volume }) => volume)).toEqual([click, 8, note])
})

it.each([
  ['melody', { c1: 1 }, 1.08],
  ['accompaniment', { c2: 1 }, 0.54],
  ['both', { c1: 1, c2: 1 }, 0.54],
])('sets the volume of a voice marked as %s', (_voice, custom, volume) => {
  expect(notesFor('Piano', [{ ...quarter, custom }])).toMatchObject([{ volume: expect.closeTo(volume) }])
})

it.each([
  ['ClassicalGuitar', { realValue: 0.25 }, 1],
  ['ClassicalGuitar', { realValue: 0.125 }, 2],
  ['ClassicalGuitar', { realValue: 0.5 }, 0.5],
  ['ClassicalGuitar', { realValue: 1 }, 0.5],
  ['ClassicalGuitar', { realValue: 0 }, 0.5],
  ['FolkGuitar', { realValue: 0.25 }, 0.5],
  ['Erhu', { custom: { slurType: 'start' } }, 0.55],
  ['Erhu', { custom: { slurType: 'continue' } }, 0.55],
  ['Erhu', { custom: { slurType: 'stop' } }, 0.5],
  ['Violin', { custom: { slurType: 'start' } }, 0.5],
])('lets a note of half a second on %s with %j sound for %d s', (instrument, more, seconds) => {
  expect(notesFor(instrument, [{ ...quarter, ...more }])).toMatchObject([{ seconds }])
})
