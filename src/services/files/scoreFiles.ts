import { deleteTargetFile, isExistFile, local_type } from './localFiles'
import { downloadTargetFile } from './download'

/** Since this version a score's picture is a file beside it. */
const WITH_PICTURE = '20201020'

const scorePath = (id: string) => `cloudMusicXML/${id}.d`
const picturePath = (id: string) => `_doc/musicImg/${id}.png`
const fetchPicture = (id: string) => downloadTargetFile(`cloudMusicXML/${id}.png`, false, picturePath(id))

export async function checkExistScoreFile(id: string): Promise<{ png: boolean; d: boolean }> {
  const [png, d] = await Promise.all([isExistFile(picturePath(id)), isExistFile(local_type + scorePath(id))])
  return { png, d }
}

/** Fetches what is missing of a score; answers whether all of it is there. */
export async function checkBeforeEntering(id: string, scoreVersion?: number | string): Promise<boolean> {
  const has = await checkExistScoreFile(id)
  const hasScore = has.d || (await downloadTargetFile(scorePath(id)))
  const hasPicture = has.png || String(scoreVersion) !== WITH_PICTURE || (await fetchPicture(id))
  return hasScore && hasPicture
}

/** The picture alone, for who fetches the score in any case. */
export const bringPicture = async (id: string) => (await isExistFile(picturePath(id))) || fetchPicture(id)

/** Fetches a missing score picture. Only a new score is sure to match it, and takes the place of an old one. */
export async function checkScorePNGFile(id: string): Promise<boolean> {
  const has = await checkExistScoreFile(id)
  if (has.png) return true
  if (!(await fetchPicture(id))) return false
  if (!has.d || (await downloadTargetFile(scorePath(id)))) return true
  // the next try brings both
  await deleteTargetFile(picturePath(id), true)
  return false
}

/** Fetches a score anew, and its picture where there is one; only with both does it count as new. */
export async function renewScore(id: string): Promise<boolean> {
  const hasPicture = await isExistFile(picturePath(id))
  return (await downloadTargetFile(scorePath(id))) && (!hasPicture || (await fetchPicture(id)))
}
