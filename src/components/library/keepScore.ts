import { errorJSON } from '@/data/values'
import { files } from '@/phone'
import { checkAndDownloadTrainFile } from '@/services/catalogue'
import { bringPicture, downloadTargetFile, whyNotFetched } from '@/services/files'
import { insertNewMusic, selectMusicWithMusicId, updateMusic, type ScoreRecord } from '@/practice'

/** Puts a score on top of those listed on this phone; one that isn't listed yet is fetched before. */
export async function keepScore(score: ScoreRecord): Promise<boolean> {
  try {
    const [listed] = await selectMusicWithMusicId(score.musicScoreId)
    // with its own stamp, which says how new the file on the phone is
    if (listed) await updateMusic(listed)
    else await add(score)
    return true
  } catch (error) {
    console.error('keep score: ', score.musicScoreId, errorJSON(error))
    return false
  }
}

async function add(score: ScoreRecord) {
  const id = score.musicScoreId
  if (!files.isName(id)) throw new Error(`${id} is no file's name`)
  await bringPicture(id)
  // even if one lies here: it may be older than the stamp that it gets now
  if (!(await downloadTargetFile(`cloudMusicXML/${id}.d`))) throw new Error('the score did not arrive')
  await insertNewMusic(score)
}

/**
 * For `Opening.makeReady`: keeps a score that is about to be opened. One that lost its files gets them back, or the score
 * page says so.
 */
export async function bringScore(score: ScoreRecord): Promise<true | string> {
  if (!(await keepScore(score))) return whyNotFetched('下载失败请重试')
  await restoreFiles(score.musicScoreId)
  return true
}

/** What does not arrive is only logged. */
export const restoreFiles = (id: string) =>
  checkAndDownloadTrainFile(id).catch((error) => console.error('score files: ', id, errorJSON(error)))
