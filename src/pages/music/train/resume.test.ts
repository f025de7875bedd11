/*
 * Checks where the offer to go on with the last piece leads, and that it is made once per start.
 * The path and album id of the stored piece decide between the two openers and the album's page.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type PageParams } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { offerLastPiece } from './resume'

const done: string[] = []
const openers = { syllabus: () => done.push('syllabus'), library: () => done.push('library') }
const last = (musicScorePath: string, albumId?: string) =>
  ({ musicScoreId: 'm7', musicScoreName: '茉莉花', musicScorePath, albumId }) as PageParams
/**
 * Shared by all tests, so its calls are cleared before each one.
 */
const modal = vi.fn(async () => 'confirm' as const)

beforeEach(() => {
  done.length = 0
  modal.mockClear()
  fakePhone({ dialogs: { modal }, pages: { open: async (route) => void done.push(route) } })
  setActivePinia(createPinia())
})

it.each([
  ['a piece of the catalogue', '', undefined, 'syllabus'],
  ['a library score', '/m7.d', undefined, 'library'],
  ['a score of an album, above that one', '/m7.d', 'a1', '/pages/music/album/album'],
])('goes on with %s', async (_case, path, albumId, expected) => {
  // A different album id is stored first, to show that the piece's own album replaces it.
  storage.set('albumId', 'the one that was looked at last')
  storage.set('lastTrainMusic', last(path, albumId))
  await offerLastPiece(openers)
  expect(done).toEqual([expected])
  if (albumId) expect(storage.get('albumId')).toBe(albumId)
  // the album's page opens the piece when it finds the flag up
  expect(useAppStore().firstShowTrainEialog).toBe(expected.startsWith('/'))
})

// The first call finds no piece but still lowers the flag, so the second stays silent although
// there is one by then.
it('asks once after a start, and only when there was a piece', async () => {
  await offerLastPiece(openers)
  storage.set('lastTrainMusic', last(''))
  await offerLastPiece(openers)
  expect(modal).not.toHaveBeenCalled()
})
