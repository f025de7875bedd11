import type { ExamLevel } from '@/data/catalogue'
import { MUSIC_BASE_URL } from '@/data/config'
import { storage, type ResourceList } from '@/phone'
import { checkExistScoreFile, type DownloadItem } from '@/services/files'

/** Since this version a score's picture is a file beside it. */
const WITH_PICTURE = '20201020'

export const levelName = (instrument: string, type: string, index: number) => `${instrument}-${type}-${index + 1}`
const versionOf = (level: ExamLevel) => Number(level.version ?? 0)
const installed = (name: string) => storage.get('resourceList')?.resourceList.find(({ resName }) => resName === name)

const idsOf = (level: ExamLevel) =>
  level.trainList.flatMap(({ id, scaleList }) => scaleList?.map((piece) => piece.id) ?? [id])

const scoreFile = (id: string): DownloadItem => ({
  localUrl: `_documents/cloudMusicXML/${id}.d`,
  netUrl: `${MUSIC_BASE_URL}/cloudMusicXML/${id}.d`,
})
const pictureFile = (id: string): DownloadItem => ({
  localUrl: `_doc/musicImg/${id}.png`,
  netUrl: `${MUSIC_BASE_URL}/cloudMusicXML/${id}.png`,
})

/** Whether the phone has files of an older version of the level. */
export function isOutdated(name: string, level: ExamLevel) {
  const here = installed(name)
  return here !== undefined && Number(here.resVer) < versionOf(level)
}

/** What has to be fetched of a level: all files here when they are outdated, otherwise those missing. */
export async function filesToFetch(name: string, level: ExamLevel): Promise<Set<DownloadItem>> {
  const replaces = isOutdated(name, level)
  const files = new Set<DownloadItem>()
  for (const id of idsOf(level)) {
    const has = await checkExistScoreFile(id)
    if (has.d === replaces) files.add(scoreFile(id))
    if (String(level.scoreVersion) === WITH_PICTURE && has.png === replaces) files.add(pictureFile(id))
  }
  return files
}

/** Notes which version of the level is here. Without a list nothing is installed yet, and the start will say what is. */
export function recordLevel(name: string, level: ExamLevel) {
  const list: ResourceList | null = storage.get('resourceList')
  if (!list) return
  const item = { downloadFlag: 0, resName: name, resType: 'XML' as const, resUrl: '', resVer: versionOf(level) }
  const old = list.resourceList.findIndex(({ resName }) => resName === name)
  list.resourceList.splice(old < 0 ? list.resourceList.length : old, 1, item)
  storage.set('resourceList', list)
}
