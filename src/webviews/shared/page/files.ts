import type { ScoreFile } from '@/data/score'
import { files, plugins } from '@/phone'

/** Deciphers a score file; rejects when it is missing or broken. */
export async function loadMusicFile(path: string): Promise<ScoreFile> {
  const texts = await plugins.create('tolvSoundfontWriteRead')
  return JSON.parse(await texts.readDecodeAsText(path))
}

/** "" for a file that cannot be read. A folder's path ends with "/". */
export const readFile = (folder: string, name: string) => files.readText(folder + name).catch(() => '')

/** Answers the path of the file once all of the text is in it; rejects when it could not be written. */
export async function writeFile(folder: string, name: string, text: string) {
  await files.write(folder + name, text)
  return folder + name
}

/** A missing file counts as deleted, and so does one that can't be. */
export const deleteFile = (path: string) => files.remove(path).catch(() => {})
