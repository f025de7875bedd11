/*
 * Reads the size of a picture by letting the browser decode it, and saves files through a download
 * link.
 */
import { phoneError } from '../error'
import type { Files } from '../files/contract'
import { addressOf, isFile, nameOf, read } from './source'

export async function pictureInfo(files: Files, source: string) {
  // An address is first copied into a temporary file, so the returned `path` names a file in
  // either case.
  const path = isFile(source) ? source : await files.temporary(nameOf(source) || 'picture', await read(files, source))
  const picture = new Image()
  picture.src = await files.address(path)
  // The natural size is read only once decoding has succeeded.
  await picture.decode().catch(() => {
    throw phoneError('failed', `unreadable picture: ${source}`)
  })
  return { path, width: picture.naturalWidth, height: picture.naturalHeight, orientation: 'up' as const }
}

/** A browser's album is its downloads. */
export async function saveToAlbum(files: Files, path: string) {
  const link = document.createElement('a')
  link.href = await addressOf(files, path)
  link.download = nameOf(path)
  link.click()
}
