import { shallowRef } from 'vue'
import type { Row } from '@/data/rows'
import { storage } from '@/phone'
import { allAlbumFromBmob } from '@/services/catalogue'
import { selectAllAlbumList, selectAllMusicList, type AlbumRow, type MusicRow } from '@/practice'

/** Albums and scores, those on this phone and the server's albums for the chosen instrument. */
export function useLibrary() {
  const localAlbums = shallowRef<AlbumRow[]>([])
  const localScores = shallowRef<MusicRow[]>([])
  const albums = shallowRef<Row<'album'>[]>([])

  async function loadLocal() {
    ;[localScores.value, localAlbums.value] = await Promise.all([selectAllMusicList(), selectAllAlbumList()])
  }
  async function loadAlbums() {
    // albums belong to an instrument; the wizard, which asks for one, opens the page anew
    if (!storage.get('trainIndex')?.instrumentName) return
    albums.value = await allAlbumFromBmob().then(
      ({ results }) => results,
      () => [],
    )
  }

  return { localAlbums, localScores, albums, loadLocal, loadAlbums }
}
