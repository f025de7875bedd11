import { expect, it } from 'vitest'
import { judgeTake, type PlayedNote } from '../madeTake'
import { crotchets, EASY, faultsOf, scoreOf, take } from '../spoiltTakes'

it('takes no short note of the score for a click, however it is tuned', async () => {
  const score = await scoreOf(crotchets([79, 81, 83, 85, 83, 81, 85, 81]), 200)
  const tuned = (notes: PlayedNote[]) =>
    notes.map((note) => ({ ...note, pitch: note.pitch + (note.pitch === 85 ? 0.4 : -0.4) }))
  expect(faultsOf(judgeTake(score, take(score, tuned), EASY).trainScoreInfo.stepQueue)).toEqual({})
})
