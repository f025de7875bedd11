import { files, storage, type Keys } from '@/phone'
import { getCrntUserId } from '../currentUser'
import { plusCompress } from '../files/nativeUtil'
import { toFileService } from '../files/uploadFileToOss'

const FOLDER = '_doc/'

const KEYS: (keyof Keys)[] = [
  'AUDIO_PREFIX',
  'ANDROID_START_TIME',
  'TRAIN_RECORD_LIST',
  'LOAD_MUSIC_PARAMS',
  'isLaunchFirstTime',
  'ENVIRONMENT_FIRST_NOTE_TICK',
  'musicALLJSON',
  'resourceList',
  'trainIndex',
  'MUSIC_SCORE_TEST_PARAMS',
  'PRACTICE_DETAIL_CACHE',
  'SWAP_OBJECT',
  'MUSIC_TRAIN_ANALYSIS_PROGRESS',
]

/** Sends the makers everything that the phone keeps in the app's private folder, the database included. */
export async function syncTestLocalDatabase() {
  const snapshot = KEYS.map((key) => `${key}: ${storage.text(key)}\n`).join('')
  await files.write(`${FOLDER}localstorage.json`, snapshot)

  const old = (await files.list(FOLDER)).filter(({ name }) => /^db_.*\.zip/.test(name))
  for (const { path } of old) await files.remove(path)

  const archive = `${FOLDER}db_${getCrntUserId()}_${Date.now()}.zip`
  await plusCompress(FOLDER, archive)
  const { status } = await toFileService('ali_file_sqlite', archive)
  if (status !== 200) throw new Error(`the diagnostic upload was answered with ${status}`)
}
