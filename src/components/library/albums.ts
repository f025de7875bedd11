import type { Album } from '@/data/backend'
import { pages, storage } from '@/phone'

/** One of the server or of this phone. */
export type ListedAlbum = Pick<Album, 'albumId' | 'albumName'> & Partial<Album>

/** Albums with chapters have a page of their own; those listed on the phone come without. */
export function openAlbum({ albumId, totalListJSON }: Pick<ListedAlbum, 'albumId' | 'totalListJSON'>) {
  if (totalListJSON) return pages.open('/pages/music/newAlbum/newAlbum', { albumId })
  storage.set('albumId', albumId)
  return pages.open('/pages/music/album/album')
}

/** Also offers the album at the next start, when the last piece came from the library. */
export function openServerAlbum(album: Album & { objectId: string }) {
  storage.set('lastAlbumInfo', { ...album })
  return openAlbum(album)
}
