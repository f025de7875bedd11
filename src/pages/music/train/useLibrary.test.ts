/*
 * Checks that the server is asked for albums only when an instrument is stored.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useLibrary } from './useLibrary'

it('asks for albums once there is an instrument that they are for', async () => {
  const request = vi.fn(async () => ({ status: 200, data: { results: [{ albumName: '长笛曲集' }] } }))
  fakePhone({ request })
  setActivePinia(createPinia())
  const { albums, loadAlbums } = useLibrary()
  // Without a stored position `loadAlbums` returns early and the list stays empty.
  await loadAlbums()
  expect(request).not.toHaveBeenCalled()

  const position = { typeIndex: 0, typeName: 'sy', instrumentNameCn: '长笛', levelIndex: 0 }
  // The position is read anew on each call, so the same library object now sends its request.
  storage.set('trainIndex', { ...position, instrumentName: 'Flute' })
  await loadAlbums()
  expect(albums.value).toMatchObject([{ albumName: '长笛曲集' }])
})
