import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { initDatabase, insertNewAlbum, insertNewMusic } from '@/practice'
import { useAlbum } from './useAlbum'

it('shows an album that is kept on this phone at once, also on a line that hangs', async () => {
  fakePhone({ request: () => new Promise(() => {}) })
  setActivePinia(createPinia())
  await initDatabase()
  await insertNewAlbum({ albumId: 'a1', albumName: '名曲' } as Parameters<typeof insertNewAlbum>[0])
  await insertNewMusic({ musicScoreId: 'm1', albumId: 'a1' })
  const { content, load } = useAlbum('a1')
  void load()
  await expect.poll(() => content.value?.scores).toMatchObject([{ musicScoreId: 'm1' }])
})
