import { lastPart } from '@/data/paths'
import { files, storage } from '@/phone'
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

/** Fetches a score anew, and its picture where there is one. The old ones stay until both are here: they belong together. */
export async function renewScore(id: string): Promise<boolean> {
  const places = [local_type + scorePath(id)]
  if (await isExistFile(picturePath(id))) places.push(picturePath(id))
  const renewed = places.map((path) => ({ path, arrival: `_temp/${lastPart(path)}` }))
  for (const { arrival } of renewed)
    if (!(await downloadTargetFile(`cloudMusicXML/${lastPart(arrival)}`, false, arrival))) return false
  for (const { path, arrival } of renewed) await files.write(path, await files.readBytes(arrival))
  return true
}

const outdated = () => storage.get('OUTDATED_SCORES') ?? []

/** Their level has a newer version: each is renewed when it is opened, and good until then. */
export const markOutdated = (ids: string[]) => storage.set('OUTDATED_SCORES', [...new Set([...outdated(), ...ids])])

export async function renewIfOutdated(id: string) {
  if (!outdated().includes(id)) return
  const { d: isHere } = await checkExistScoreFile(id)
  if (isHere && !(await renewScore(id))) return
  storage.set(
    'OUTDATED_SCORES',
    outdated().filter((other) => other !== id),
  )
}
