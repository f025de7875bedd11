import { expect, it } from 'vitest'
import type { SampleNote } from '../../score/sample'
import { judgeTake, type PlayedNote } from '../madeTake'
import { crotchets, EASY, faultsOf, SCALE, scoreOf, take } from '../spoiltTakes'
import { EventChain } from './eventChain'

it('takes no short note of the score for a click, however it is tuned', async () => {
  const score = await scoreOf(crotchets([79, 81, 83, 85, 83, 81, 85, 81]), 200)
  const tuned = (notes: PlayedNote[]) =>
    notes.map((note) => ({ ...note, pitch: note.pitch + (note.pitch === 85 ? 0.4 : -0.4) }))
  expect(faultsOf(judgeTake(score, take(score, tuned), EASY).trainScoreInfo.stepQueue)).toEqual({})
})

it('a quick note may be over before it has come up to its pitch', async () => {
  const quick = SCALE.map((pitch): SampleNote => [pitch, 1 / 16])
  const score = await scoreOf(quick, 90)
  const scooped = take(score, (notes) => notes.map((note, i) => (i % 3 === 2 ? { ...note, slide: 0.84 } : note)))
  expect(faultsOf(judgeTake(score, scooped, EASY).trainScoreInfo.stepQueue)).toEqual({})
})

it('begins a note where its key was struck again, though nothing had a label yet', () => {
  const points = Array.from({ length: 60 }, (_, i) => ({
    time: i / 50,
    pitch: 60,
    volume: 70,
    confidence: 1,
    isAwaited: true,
    isEcho: false,
    isNoise: false,
    isStruck: i === 30,
    label: i === 30 ? 0 : 60,
  }))
  expect(new EventChain(points, 0.1).read().map(({ startIdx }) => startIdx)).toEqual([0, 30])
})
