import type { Album } from '@/data/backend'
import { pages, storage } from '@/phone'

/** One of the server or of this phone. */
export type ListedAlbum = Pick<Album, 'albumId' | 'albumName'> & Partial<Album>

const GROUNDS = ['--sky-tint', '--sing-tint', '--play-tint', '--test-tint']

/** Behind a cover that is a drawing: the albums of an instrument may all have the same one. */
export function groundOf(albumName: string): string {
  const sum = [...albumName].reduce((sum, letter) => sum + letter.codePointAt(0)!, 0)
  return `var(${GROUNDS[sum % GROUNDS.length]})`
}

/** Albums with chapters have a page of their own. */
export function openAlbum({ albumId, totalListJSON }: Pick<ListedAlbum, 'albumId' | 'totalListJSON'>) {
  if (totalListJSON) return pages.open('/pages/music/newAlbum/newAlbum', { albumId })
  storage.set('albumId', albumId)
  return pages.open('/pages/music/album/album')
}
