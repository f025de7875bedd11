import { errorJSON } from '@/data/values'
import { files, type PhoneError } from '@/phone'

/** The public documents root. */
export const local_type = '_documents/'

/**
 * Names and ids from servers become parts of paths. The phone keeps a path within its root; this keeps it below the
 * folder that it begins with.
 */
export const staysInside = (path: string) =>
  path
    .split('/')
    .filter(Boolean)
    .every((part) => files.isName(part))

const pathOf = (path: string, isFull?: boolean) => (isFull ? path : local_type + path)

/** Full paths and app paths alike. */
export async function isExistFile(path: string): Promise<boolean> {
  return staysInside(path) && (await files.find(path).catch(() => null)) !== null
}

export const isExistTargetFile = (path: string, isFull?: boolean) => isExistFile(pathOf(path, isFull))

async function remove(path: string, wantsFolder: boolean, failure: string): Promise<true> {
  try {
    if (!staysInside(path)) throw new Error(`${path} leaves its folder`)
    const found = await files.find(path)
    // an empty name must not take the whole folder along
    if (found && found.isDirectory !== wantsFolder) throw new Error(`${path} is ${wantsFolder ? 'a file' : 'a folder'}`)
    if (found) await files.remove(path)
    return true
  } catch (error) {
    throw failure + errorJSON(error)
  }
}

/** A missing file counts as deleted. */
export const deleteTargetFile = (path: string, isFull?: boolean) =>
  remove(pathOf(path, isFull), false, 'deleteFile error')

/** With everything in it; a missing folder counts as deleted. */
export const deleteTargetDir = (folder: string, isFull?: boolean) =>
  remove(pathOf(folder, isFull), true, 'deleteDir error')

/** Replaces the text of a file in a folder of the public documents root. */
export async function writeFile(folder: string, name: string, text: string): Promise<'write success'> {
  const path = `${local_type}${folder}/`
  try {
    if (!staysInside(path) || !files.isName(name)) throw new Error(`${path}${name} leaves its folder`)
    await files.folder(path)
  } catch (error) {
    throw errorJSON(error)
  }
  await files.write(path + name, text).catch(() => {
    throw 'write  error'
  })
  return 'write success'
}

/** The text of a catalogue file or the version file, by its name without ".json". */
export async function readJson(name: string): Promise<string> {
  const path = `${local_type}musicJSON/${name}.json`
  if (!files.isName(name)) throw `[${path}] read File error`
  return files.readText(path).catch((error: PhoneError) => {
    throw error.code === 'missing' ? `[${path}] read File error${errorJSON(error)}` : `[${name}] file read error`
  })
}
