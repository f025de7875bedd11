import { describe, expect, it } from 'vitest'
import type { SampleNote } from '../../score/sample'
import { judgeTake, type PlayedNote } from '../madeTake'
import { all, crotchets, EASY, faultsOf, SCALE, scoreOf, take, late } from '../spoiltTakes'

describe('a pupil’s own time', () => {
  const QUAVERS = [...SCALE, ...SCALE.toReversed().slice(1), ...SCALE.slice(1)].map((pitch): SampleNote => [
    pitch,
    1 / 8,
  ])
  /** How many beats later than written a note comes, by where it stands: from 0 to 1. */
  it.each<[string, (place: number) => number, Partial<PlayedNote>?]>([
    ['slides up to each note, late', () => 0.42, { slide: 0.75 }],
    ['falls behind', (place) => 0.45 * place],
    ['hurries', (place) => -0.4 * place],
    ['falls behind and catches up', (place) => 0.4 * Math.sin(Math.PI * place)],
  ])('%s, but by less than is allowed', async (_case, late, change = {}) => {
    const score = await scoreOf(QUAVERS, 130)
    const unsteady = (notes: PlayedNote[]) =>
      all(change)(notes).map((note, i) => {
        return { ...note, start: note.start + late(i / notes.length) * score.durationPerBeat }
      })
    expect(faultsOf(judgeTake(score, take(score, unsteady), EASY).trainScoreInfo.stepQueue)).toEqual({})
  })

  it('lags, which excuses no note that is late even then', async () => {
    const score = await scoreOf(crotchets(QUAVERS.map(([pitch]) => pitch)), 90)
    const lagging = (notes: PlayedNote[]) =>
      notes.map((note) => ({ ...note, start: note.start + 0.3 * score.durationPerBeat }))
    const frames = take(score, (notes) => late(0.6 * score.durationPerBeat)(lagging(notes)))
    expect(faultsOf(judgeTake(score, frames, EASY).trainScoreInfo.stepQueue)).toEqual({ 4: 'off time' })
  })

  it.each([110, 150])('plays each note twice, late, at %i beats a minute', async (bpm) => {
    const score = await scoreOf(
      SCALE.flatMap((pitch): SampleNote[] => [
        [pitch, 1 / 8],
        [pitch, 1 / 8],
      ]),
      bpm,
    )
    const late = (notes: PlayedNote[]) =>
      notes.map((note) => ({ ...note, start: note.start + score.durationPerBeat / 3 }))
    expect(faultsOf(judgeTake(score, take(score, late), EASY).trainScoreInfo.stepQueue)).toEqual({})
  })

  it('stops for a while and joins in again', async () => {
    const score = await scoreOf(QUAVERS, 80)
    const frames = take(score, (notes) => notes.toSpliced(8, 4))
    const missing = { 8: 'missing', 9: 'missing', 10: 'missing', 11: 'missing' }
    expect(faultsOf(judgeTake(score, frames, EASY).trainScoreInfo.stepQueue)).toEqual(missing)
  })
})
