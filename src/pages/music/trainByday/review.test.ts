import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { Take } from '@/practice'
import { MUSIC_BASE_URL } from '@/data/config'
import { files } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { missingFiles, reviewOf } from './review'
import type { ListedRun } from './useDay'

const ID = 'Flute-sy-3-1-1'
const run = { musicScoreId: ID, name: '音阶', objectId: 'run1' } as ListedRun
const take = (place: Partial<Take>): Take => ({ mode: 'EVALUATION', recordEndTime: '2024-05-07 19:00:00', ...place })

beforeEach(async () => {
  fakePhone()
  setActivePinia(createPinia())
  await files.write(`_doc/musicImg/${ID}.png`, 'picture')
})

it('wants the score of a take that is still here, and what the phone lacks of one that came from elsewhere', async () => {
  const score = { localUrl: `_documents/cloudMusicXML/${ID}.d`, netUrl: `${MUSIC_BASE_URL}/cloudMusicXML/${ID}.d` }
  expect(await missingFiles(run, take({ file: { audio: '/_documents/a.mp3' } }))).toEqual([score])

  await files.write(score.localUrl, 'score')
  await files.write('_documents/a.mp3', 'sound')
  const netFile = { audio: 'https://media.test/u/1/a.mp3', score: 'https://media.test/u/1/a.r?v=1', frequency: '' }
  expect(await missingFiles(run, take({ netFile }))).toEqual([{ localUrl: '_documents/a.r', netUrl: netFile.score }])
})

it.each([
  ['without a score', { ...run, musicScoreId: '' }, {}],
  ['with a score of another folder', { ...run, musicScoreId: '../x' }, {}],
  ['with an address that names no file', run, { netFile: { audio: 'https://media.test/u/' } }],
])('refuses a run %s', async (_case, broken, place) => {
  await expect(missingFiles(broken, take(place))).rejects.toThrow("is no file's name")
})

it('finds the files of a take in the documents, wherever they came from', () => {
  // the upload has stopped part-way
  const file = { audio: '/_documents/a.mp3', eventChain: '' }
  const netFile = { score: 'https://media.test/u/1/a.r?v=1' }
  const review = reviewOf(run, take({ file, netFile }))
  expect(review).toMatchObject({ musicScoreId: ID, musicInstrument: 'Flute', pageType: 'REVIEW', objectId: 'run1' })
  expect(review.reviewDetail).toEqual({ scoreRecord: '/_documents/a.r', playAudio: '/_documents/a.mp3' })
  expect(review).not.toHaveProperty('chainFilePath')
})
