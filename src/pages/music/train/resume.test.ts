import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type PageParams } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { offerLastPiece } from './resume'

const done: string[] = []
const openers = { syllabus: () => done.push('syllabus'), library: () => done.push('library') }
const last = (musicScorePath: string) =>
  ({ musicScoreId: 'm7', musicScoreName: '茉莉花', musicScorePath }) as PageParams
const album = { objectId: 'o1', albumId: 'a1' }
const modal = vi.fn(async () => 'confirm' as const)

beforeEach(() => {
  done.length = 0
  modal.mockClear()
  fakePhone({ dialogs: { modal }, pages: { open: async (route) => void done.push(route) } })
  setActivePinia(createPinia())
})

it.each([
  ['a piece of the catalogue', '', album, 'syllabus'],
  ['a library score', '/m7.d', undefined, 'library'],
  ['a score of an album', '/m7.d', album, '/pages/music/album/album'],
  ['a score of an album with chapters', '/m7.d', { ...album, totalListJSON: {} }, 'library'],
])('goes on with %s', async (_case, path, lastAlbum, expected) => {
  storage.set('lastTrainMusic', last(path))
  if (lastAlbum) storage.set('lastAlbumInfo', lastAlbum)
  await offerLastPiece(openers)
  expect(done).toEqual([expected])
  // the album's page opens the piece when it finds the flag up
  expect(useAppStore().firstShowTrainEialog).toBe(expected.startsWith('/'))
})

it('asks once after a start, and only when there was a piece', async () => {
  await offerLastPiece(openers)
  storage.set('lastTrainMusic', last(''))
  await offerLastPiece(openers)
  expect(modal).not.toHaveBeenCalled()
})
