/** Small bridges to the phone. */
import {
  dialogs,
  download,
  files,
  media,
  storage,
  zip,
  type AudioOptions,
  type AudioPlayer,
  type Entry,
  type FolderTag,
} from '@/phone'
import { OriginFileHandler } from '../textFiles'
import { deleteTargetFile } from './localFiles'

const TAGS: FolderTag[] = ['PUBLIC_DOWNLOADS', 'PRIVATE_DOC', 'PRIVATE_WWW', 'PUBLIC_DOCUMENTS']

export const getOsType = (): 'ios' | 'android' => (storage.get('osName')?.includes('ios') ? 'ios' : 'android')

/** The root folder of that kind. */
export async function getAppFolder(tag: FolderTag): Promise<Entry> {
  if (!TAGS.includes(tag)) throw `unknown tag type: ${tag}`
  return files.root(tag)
}

/** A folder below another; created when missing, unless told otherwise. */
export const getDirectoryFromEntry = (entry: Entry, name: string, options = { create: true, exclusive: false }) =>
  files.folder(`${entry.fullPath}/${name}`, options)

/** The folder path ends with "/": nothing is put between it and the name. */
export const writeFile = (folderPath: string, fileName: string, text: string) =>
  OriginFileHandler.writeFile(folderPath + fileName, text)

/** "" for a file that cannot be read. */
export const readFile = (folderPath: string, fileName: string) =>
  OriginFileHandler.readFile(folderPath + fileName).catch(() => '')

/** Lists a folder, and shows the first names to the developer. */
export async function readFileList(entry: Entry): Promise<Entry[]> {
  const found = await files.list(entry.fullPath)
  let text = '文件有：'
  for (const { name } of found) if (text.length < 200) text += `${name},`
  dialogs.toast(text, { icon: 'none', ms: 2200 })
  return found
}

/** An empty list for what is no folder. */
export const getFilesFromLocalPath = (path: string): Promise<Entry[]> => files.list(path).catch(() => [])

/** A missing file counts as deleted. */
export const deleteFileByLocalPath = (path: string): Promise<true> => deleteTargetFile(path, true)

export const plusCompress = (source: string, zipPath: string) => zip.compress(source, zipPath)

export async function downloadFile(url: string, name: string): Promise<string> {
  const { status } = await download(url, `_static/${name}`, { answerWithin: 0 }).finished
  if (status !== 200) throw `download ${url} error`
  return `download ${url} success`
}

/** A player that does not play yet. Options that are false, 0 or empty leave the default: a volume of 0 is 1. */
export async function loadAudioPlayer(src: string, options: AudioOptions = {}): Promise<AudioPlayer> {
  const given = Object.entries(Object(options)).filter(([, value]) => value)
  return media.createPlayer({ src, ...Object.fromEntries(given) })
}

export { fileSystemInfo, saveCapture } from './diagnostics'
