import { MUSIC_BASE_URL } from '@/data/config'
import type { ScoreFile } from '@/data/score'
import { worked } from '@/data/worked'
import { download, files, type PageParams, type PhoneError } from '@/phone'
import { deleteFile, loadMusicFile } from '@/webviews/shared/page/files'

/**
 * The score of a piece. What a network has answered in place of the score store is fetched again; a good file stays,
 * whatever else goes wrong.
 */
export async function readScore({ musicId, musicScorePath: path }: PageParams): Promise<ScoreFile> {
  try {
    return await loadMusicFile(path)
  } catch (error) {
    if (!isUnreadable(error as Error) || !(await canBeRead(path))) throw error
    console.warn('fetched again, since it is no score:', path)
    await deleteFile(path)
    await download(`${MUSIC_BASE_URL}/cloudMusicXML/${musicId}.d`, path).finished
    return loadMusicFile(path)
  }
}

/** It couldn't be deciphered, or is no JSON then. Without a connection the decipherer itself may be missing. */
const isUnreadable = (error: Error | PhoneError) =>
  error instanceof SyntaxError || ('code' in error && error.code === 'failed')

const canBeRead = (path: string) => worked(files.readText(path))
