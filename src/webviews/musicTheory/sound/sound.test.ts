/*
 * Checks the two pure steps between a written note and the player: timesOf turns durations into
 * start times, and soundOf turns a name into a preset and a key. No audio is played.
 */
import { expect, it } from 'vitest'
import type { ToneNote } from '../shared/records'
import { soundOf } from './theoryAudioPlayer'
import { timesOf } from './usePlayback'

const lasting = (duration: string) => ({ tone: 'C', pitch: 4, sharp: '', duration }) as ToneNote

// With a whole note of 4 s, the first row lasts 1, 0.5, 0.5 and 2 s. The rest takes its time but
// gives no entry, so the half note begins at 2.
it.each([
  ['4 8 8r 2', 4, [0, 1, 2], 4],
  ['4 4 4 4 5.333333 16', 2, [0, 0.5, 1, 1.5, 2, 2.375], 2.5],
])('begins %s at the right times', (durations, whole, begins, length) => {
  const { times, total } = timesOf(durations.split(' ').map(lasting), whole)
  times.forEach(({ at }, i) => expect(at).toBeCloseTo(begins[i]!, 4))
  expect(times).toHaveLength(begins.length)
  expect(total).toBeCloseTo(length, 4)
})

// Clicks ignore pitch and sharp; H is no note name here and gives undefined for both values.
it.each<[string, string | number, '' | '#' | 'b', string?, number?]>([
  ['C', 4, '', 'Piano', 60],
  ['A', '4', '', 'Piano', 69],
  ['B', '3', '#', 'Piano', 60],
  ['C', 4, 'b', 'Piano', 59],
  ['METRO--di', 5, '', 'Metro_da', 72],
  ['METRO--da', 5, '#', 'Metro_da', 79],
  ['H', 4, ''],
])('plays %s%s%s', (tone, pitch, sharp, preset, key) => {
  expect([soundOf({ tone, pitch, sharp })?.preset, soundOf({ tone, pitch, sharp })?.pitch]).toEqual([preset, key])
})
