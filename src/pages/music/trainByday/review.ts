import { MUSIC_BASE_URL } from '@/data/config'
import { files, type PageParams } from '@/phone'
import { takeFileName, type Take } from '@/practice'
import { userDeviceType } from '@/services/device'
import { checkScorePNGFile, isExistFile, type DownloadItem } from '@/services/files'
import type { ListedRun } from './useDay'

/** Takes lie side by side in the documents, whether they were recorded on this phone or fetched. */
const FOLDER = '_documents/'
const pathOf = (place = '') => place && files.toFullPath(FOLDER + takeFileName(place))

/** What the phone lacks of a take and its score. Rejects when the record names files that can't be. */
export async function missingFiles({ musicScoreId: id }: ListedRun, { netFile = {} }: Take): Promise<DownloadItem[]> {
  const addresses = Object.values(netFile).filter(Boolean)
  for (const name of [id, ...addresses.map(takeFileName)])
    if (!files.isName(name)) throw new Error(`"${name}" is no file's name`)

  // a new picture comes with a new score
  await checkScorePNGFile(id)
  const wanted = [
    { localUrl: `${FOLDER}cloudMusicXML/${id}.d`, netUrl: `${MUSIC_BASE_URL}/cloudMusicXML/${id}.d` },
    ...addresses.map((netUrl) => ({ localUrl: FOLDER + takeFileName(netUrl), netUrl })),
  ]
  const here = await Promise.all(wanted.map(({ localUrl }) => isExistFile(localUrl)))
  return wanted.filter((_, i) => !here[i])
}

/** What the score page gets to play a take again. */
export function reviewOf(run: ListedRun, take: Take): PageParams {
  // both while an upload has stopped part-way
  const { score, audio, eventChain } = { ...take.netFile, ...take.file }
  return {
    musicScoreId: run.musicScoreId,
    musicScoreName: run.name,
    musicInstrument: run.musicScoreId.split('-')[0]!,
    musicScorePath: '',
    musicScoreLocal: true,
    pageType: 'REVIEW',
    objectId: run.objectId,
    deviceType: userDeviceType,
    mode: take.mode,
    reviewDetail: { scoreRecord: pathOf(score), playAudio: pathOf(audio) },
    ...(eventChain && { chainFilePath: pathOf(eventChain) }),
  }
}
