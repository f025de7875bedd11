/*
 * Checks the list of scores, the texts kept under labels and the user stored among them. Scores
 * are ordered by `createDate`, which is taken from the clock, so the tests set and advance a faked
 * date. Failing statements are logged before they reject, hence the silent `console.error`.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type TrainIndex, type UserInfo } from '@/phone'
import * as practice from '.'

beforeEach(async () => {
  // The 999 ms show that `createDate` is cut to whole seconds.
  vi.useFakeTimers({ now: 1_716_200_000_999, toFake: ['Date'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await practice.initDatabase()
})

const score = { musicScoreId: 'm1', musicScoreName: "Pipers' dance", musicInstrumentEn: 'Flute' }

// `JSON.stringify` leaves out undefined fields, so a score without tag and date gets "{}" as its
// version.
it.each([
  ['of the server', { ...score, updatedAt: '2024-05-01 08:00:00' }, '{"updatedAt":"2024-05-01 08:00:00"}'],
  ['of an album', score, '{}'],
])('lists a score %s with its version', async (_, record, gategoryTag) => {
  await practice.insertNewMusic(record)
  // The id is unique: the second insert rejects, and the name read below is still the first one.
  await expect(practice.insertNewMusic({ ...record, musicScoreName: '' })).rejects.toBeDefined()
  expect(await practice.selectMusicWithMusicId('m1')).toEqual([
    expect.objectContaining({ ...score, gategoryTag, albumId: '', createDate: 1_716_200_000_000 }),
  ])
})

it('has the score that was touched last first, of the chosen instrument if there is one', async () => {
  for (const id of ['m1', 'm2', 'm3']) {
    // `createDate` has whole seconds, so without this step the scores would tie and their order
    // would be open.
    vi.advanceTimersByTime(1000)
    await practice.insertNewMusic({ musicScoreId: id, musicInstrumentEn: id === 'm3' ? 'Horn' : 'Flute' })
  }
  vi.advanceTimersByTime(1000)
  await practice.updateMusic({ musicScoreId: 'm1', gategoryTag: '' })
  const listed = async () => (await practice.selectAllMusicListByMusicInstrumentEn()).map((music) => music.musicScoreId)
  expect(await listed()).toEqual(['m1', 'm3', 'm2'])
  storage.set('trainIndex', { instrumentName: 'Flute' } as TrainIndex)
  expect(await listed()).toEqual(['m1', 'm2'])
})

it('keeps the last text of a label, also when two are written at once', async () => {
  // Quotes and brackets in a label must come through unchanged. One that was never written reads
  // as empty text.
  const label = 'bandUserListb1长笛["0","1"]'
  expect(await practice._selectSpecialInfo(label)).toBe('')
  await Promise.all(['first', 'last'].map((text) => practice.updateSpecialInfo(label, text)))
  expect(await practice._selectSpecialInfo(label)).toBe('last')
})

it('knows the signed-in user until the sign-out', async () => {
  const user = { objectId: 'u1', userId: 'u1', nickName: "O'Neill" } as UserInfo
  await practice.insertUserInfo(user)
  expect(await practice.selectUserInfo()).toEqual([user])
  await practice.deleteUserInfo()
  expect(await practice.selectUserInfo()).toEqual([])
})

it('knows whose practice it is before a newcomer’s profile has reached the database', async () => {
  // Just `storage` knows this user; `insertUserInfo` hasn't been called.
  storage.set('TOLV_USER_INFO', { objectId: 'new' } as UserInfo)
  expect(await practice.runOwnerId()).toBe('new')
})

// Text that parses isn't enough: an object with nothing but an `objectId` is no user either.
it.each(['null', 'no JSON', '"text"', '{"objectId":"u1"}'])('has no user in %s', async (info) => {
  await practice.updateSpecialInfo('USER_INFO', info)
  expect(await practice.selectUserInfo()).toEqual([])
})
