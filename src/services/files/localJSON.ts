/*
 * Works on files below the documents root through folder entries, and gathers the operations in
 * one object. A call resolves the root, then the folder below it, and hands that entry to a helper
 * that builds the file's path from it. Deleting takes another way, through `localFiles`. No entry
 * is kept between calls.
 */
import { files, type Entry, type PhoneError } from '@/phone'
import { deleteTargetDir, deleteTargetFile } from './localFiles'
import { getAppFolder, getDirectoryFromEntry } from './nativeUtil'

const CREATE = { create: true, exclusive: false }

/**
 * The name is appended as it stands, so `fullPath` has to end with "/". By default a missing file
 * is made empty and an existing one returned; with `exclusive` an existing file is an error, and a
 * folder of that name is one either way.
 */
async function getFileFromEntry(folder: Entry, name: string, { create, exclusive } = CREATE): Promise<Entry> {
  const path = folder.fullPath + name
  const found = await files.find(path)
  if (found && (exclusive || found.isDirectory)) throw new Error(`${path} exists`)
  if (!found && !create) throw new Error(`${path} is missing`)
  if (!found) await files.write(path, '')
  return found ?? (await files.find(path))!
}

async function readFile(folder: Entry, name: string, flags = { create: false, exclusive: false }): Promise<string> {
  if (flags.create) await getFileFromEntry(folder, name, flags)
  return files.readText(folder.fullPath + name).catch((error: PhoneError) => {
    throw `[${name}] ${error.code === 'missing' ? "file doesn't exist" : 'file read error'}`
  })
}

const documentsRoot = () => getAppFolder('PUBLIC_DOCUMENTS')
const getTargetFileFolder = async (path: string) => getFileFromEntry(await documentsRoot(), path)
const getTargetDirFolder = async (path: string) => getDirectoryFromEntry(await documentsRoot(), path)
const getJSONFolder = () => getTargetDirFolder('musicJSON')
const getZIPFolder = () => getTargetDirFolder('musicZIP')

/** Folders and JSON files of the public documents root. */
export const localJSON = {
  getAppFolder,
  getDirectoryFromEntry,
  getFileFromEntry,
  getJSONFolder,
  getZIPFolder,
  getTargetFileFolder,
  getTargetDirFolder,
  readFile,
  loadJSON: async (name: string) => readFile(await getJSONFolder(), `${name}.json`),
  // An entry brings its whole path, hence `true`. The names below still get the root put before
  // them: `deleteZip` removes `_documents/musicZIP`.
  deleteFile: (file: Entry) => deleteTargetFile(file.path, true),
  deleteDirectory: (folder: Entry) => deleteTargetDir(folder.path, true),
  deleteJson: () => deleteTargetDir('musicJSON'),
  deleteZip: () => deleteTargetDir('musicZIP'),
  deleteTargetFile: (path: string) => deleteTargetFile(path),
  deleteTargetDir: (path: string) => deleteTargetDir(path),
}
