/*
 * Follows runs through their life on the phone: pulled or saved, uploaded, deleted when broken,
 * and emptied of their takes when old. What may happen to a run hangs on its `objectId`, which
 * begins with "local_" until the server has given another, and on `updatedAt`, which `saveRun`
 * sets to the start of the run. The last test also writes files, since forgetting takes removes
 * them from the phone.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { files } from '@/phone'
import * as practice from '.'
import { selectSql } from './database'
import { saveRun } from './fakeRuns'

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await practice.initDatabase()
})

const pulled = {
  objectId: 's1',
  id: 'Flute-ZYYYXY-1-1',
  userId: 'u1',
  updatedAt: '2024-05-19 08:00:00',
} as practice.PulledRun

it('holds a pulled run once', async () => {
  await practice.insertBmobTrainDataItem(pulled)
  await expect(practice.insertBmobTrainDataItem({ ...pulled, compositeScore: 1 })).rejects.toBeDefined()
  // Unlike the single insert, the batch doesn't reject for `s1`, which is held already. Had it
  // replaced the row, `max` would now be "2025".
  await practice.insertBmobTrainData([
    { ...pulled, updatedAt: '2025' },
    { ...pulled, objectId: 's0' },
  ])
  expect(await practice.getTrainRangeByUserId('u1')).toEqual({ max: pulled.updatedAt, min: pulled.updatedAt })
  // A user without runs gets `null`; empty texts would mean that the query failed.
  expect(await practice.getTrainRangeByUserId('u2')).toEqual({ max: null, min: null })
})

it('waits for the upload until the server has given its id', async () => {
  await saveRun('09:00:00', { objectId: 'local_1' })
  await saveRun('10:00:00', { objectId: 'local_2', userId: 'u2' })
  // In LIKE, "_" would stand for the X too, and this run would wrongly wait for an upload.
  await saveRun('11:00:00', { objectId: 'localX3' })
  await practice.updateRecordItem('local_1', 'playAudioUrl', 'http://a')
  // The latest start comes first, so the run of `u2` at 10:00 is skipped here.
  const [, first] = await practice.selectNotUploadData()
  expect(first).toMatchObject({ objectId: 'local_1', playAudioUrl: 'http://a', scoreRecordUrl: '' })
  await practice.updateObjectId('local_1', { ...first!, objectId: 's1', updatedAt: '2024-05-20 09:00:03' })
  expect((await practice.selectNotUploadData()).map((run) => run.objectId)).toEqual(['local_2'])
})

it('takes no other column than those of an upload', async () => {
  await saveRun('09:00:00', { objectId: 'local_1' })
  // A column name becomes part of the SQL text and can't be bound as a value, so it is compared
  // with the list before anything runs. The cast gets this one past the type check.
  const column = "userId = 'u2', playAudioUrl" as 'playAudioUrl'
  await expect(practice.updateRecordItem('local_1', column, '')).rejects.toThrow()
})

it('deletes broken runs, and no old one', async () => {
  await practice.insertBmobTrainDataItem(pulled)
  await practice.insertBmobTrainDataItem({ ...pulled, objectId: 's2', updatedAt: '2024-05-20 08:00:00' })
  await practice.insertBmobTrainDataItem({ ...pulled, objectId: 's3', updatedAt: '2024-05-20 08:00:00' })
  await saveRun('2024-01-01 08:00:00', { objectId: 'local_1' })
  // "Fail" in one of the three URL columns is enough to delete the run.
  await practice.updateRecordItem('s3', 'pitchRecordUrl', 'Fail')
  const left = async () =>
    (await selectSql('SELECT objectId FROM TRAINLIST ORDER BY objectId')).map((run) => run.objectId)
  await practice.deleteInvalidRecord()
  // This empties columns and deletes no row, so `s1` from the day before stays.
  await practice.forgetTakesBefore('2024-05-20 00:00:00')
  expect(await left()).toEqual(['local_1', 's1', 's2'])
})

it('deletes the files of old takes, but none that the server lacks', async () => {
  const take = (name: string) => ({ audio: `/_documents/${name}.mp3`, score: `/_documents/${name}.r` })
  const [sent, fetched, waiting, recent] = ['u1_1', 'u1_2', 'u1_3', 'u1_4'].map(take)
  for (const path of [sent, fetched, waiting, recent].flatMap((file) => Object.values(file!)))
    await files.write(path, '')
  // A further file of the first take, named in no run; it has to go with the others.
  await files.write('_documents/u1_1.s', '')
  await files.write('_documents/cloudMusicXML/1.d', '')

  const takes = (take: object) => ({ fieldRsvd3: JSON.stringify([take]) })
  // The name of the take has to be found between the folders and the query of the address.
  const onServer = (name: string) => takes({ netFile: { audio: `https://a.b/media/2024/${name}.mp3?x=1` } })
  const [old, now] = ['2024-01-01 08:00:00', '2024-05-20 08:00:00']
  await saveRun(old, { objectId: 's1', playAudio: sent!.audio, ...onServer('u1_1') })
  // A pulled run without `playAudio`: its files can be found just by the name in the address.
  await practice.insertBmobTrainDataItem({ ...pulled, objectId: 's2', updatedAt: old, ...onServer('u1_2') })
  await saveRun(old, { objectId: 'local_1', playAudio: waiting!.audio, ...takes({ file: waiting }) })
  // `updatedAt` equals the limit, and only earlier runs are emptied, so these files stay.
  await saveRun(now, { objectId: 's4', playAudio: recent!.audio, ...onServer('u1_4') })
  // The address yields the name of a folder, which must survive with the score in it.
  await practice.insertBmobTrainDataItem({ ...pulled, objectId: 's5', updatedAt: old, ...onServer('cloudMusicXML') })
  await practice.forgetTakesBefore(now)
  const left = (await files.list('_documents')).map(({ name }) => name)
  expect(left.sort()).toEqual(['cloudMusicXML', 'u1_3.mp3', 'u1_3.r', 'u1_4.mp3', 'u1_4.r'])
})
