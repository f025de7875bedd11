/*
 * Writes a fixed pair of play records to a file and reads it back, with a folder for each key.
 * Saving and loading both go through `playFolder`, which creates the folders that are missing, so
 * neither needs `initFileSystem` to have run. The remaining functions deal with the microphone
 * permission and show what a folder holds.
 */
import { permissions, type Entry } from '@/phone'
import { getAppFolder, getDirectoryFromEntry, readFile, readFileList, writeFile } from './files/nativeUtil'

/** For developers: play records in the phone's downloads folder. */

const FILE = 'msPlayRecord.json'
const SAMPLE = [
  { id: 0, pitch: 0.3, tempo: 25 },
  { id: 1, pitch: -0.2, tempo: 13 },
]
const SAMPLE_KEY = 'terminal-1-1234234'

const recordFolder = async (): Promise<Entry> => getDirectoryFromEntry(await getAppFolder('PUBLIC_DOWNLOADS'), 'record')
const playFolder = async (key: string) => getDirectoryFromEntry(await recordFolder(), key)

export async function initFileSystem(): Promise<void> {
  await recordFolder()
}

export async function saveMsPlayRecordQueue(key = SAMPLE_KEY): Promise<void> {
  await writeFile((await playFolder(key)).fullPath, FILE, JSON.stringify(SAMPLE))
}

/** "" when nothing was saved under the key. */
export const loadPlayRecord = async (key = SAMPLE_KEY) => readFile((await playFolder(key)).fullPath, FILE)

export const getAuthority = () => permissions.request(['android.permission.RECORD_AUDIO'])
export const toAuthoritySettingPage = () => permissions.openSettings()

export async function getDownZipFile(): Promise<void> {
  // The returned list is dropped: the toast that `readFileList` shows is the result.
  await readFileList(await getDirectoryFromEntry(await getAppFolder('PRIVATE_WWW'), 'static/musicZIP'))
}
