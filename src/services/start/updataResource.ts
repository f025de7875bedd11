import type { ExamType } from '@/data/catalogue'
import { MUSIC_BASE_URL } from '@/data/config'
import { errorJSON } from '@/data/values'
import { files, storage, type ResourceItem, type ResourceList } from '@/phone'
import {
  deleteTargetFile,
  downloadTargetFile,
  getTrainIndexStorage,
  isExistTargetFile,
  markOutdated,
  readJson,
  unzipArchive,
  writeFile,
} from '../files'
import { fetchFresh } from '../request'
import { PATIENCE, soon } from './soon'

/** Versions are numbers or texts; without one it is 0. */
export const versionOf = (version: unknown) => Number(version) || 0

/**
 * Brings what is installed up to the published package. What fails, or would keep people on the first screen, stays as it
 * is, and so does the package's version: the next start tries again just that.
 */
export async function updataResource(installed: ResourceList, published: ResourceList): Promise<ResourceList> {
  const { fullPath } = await files.root('PUBLIC_DOCUMENTS')
  const items = installed.resourceList
  let complete = true
  const begun = Date.now()
  for (const item of published.resourceList) {
    const old = items.findIndex(({ resUrl }) => resUrl.split('/').at(-1) === item.resName)
    const isOutdated = items[old] ? versionOf(items[old].resVer) < versionOf(item.resVer) : item.downloadFlag == '1'
    if (!isOutdated) continue
    try {
      if (Date.now() > begun + PATIENCE) throw new Error('people wait')
      await soon(renew(item, items))
      put({ ...item, resUrl: fullPath + item.resUrl + item.resName }, items, old)
    } catch (error) {
      complete = false
      console.error('resource: ', item.resName, errorJSON(error))
    }
  }
  if (complete) installed.packageVer = published.packageVer
  storage.set('resourceList', installed)
  return installed
}

const put = (item: ResourceItem, items: ResourceItem[], index: number) =>
  void items.splice(index < 0 ? items.length : index, 1, item)

async function renew({ resName, resUrl, resType }: ResourceItem, items: ResourceItem[]) {
  if (resType === 'zip') await renewChart(resName, `${MUSIC_BASE_URL}/${resUrl}${resName}`)
  // the score page fetches it when it needs it
  if (resType === 'tone') await deleteTargetFile(resUrl + resName)
  if (resType === 'json') {
    const catalogue = await fetchFresh<ExamType[]>(`${MUSIC_BASE_URL}/${resUrl}${resName}`)
    if (!Array.isArray(catalogue)) throw new Error('no catalogue')
    await renewLevel(resName, catalogue, items)
    await writeFile('musicJSON', resName, JSON.stringify(catalogue))
  }
}

async function renewChart(resName: string, address: string) {
  const archive = `_doc/musicHP/${resName}`
  await deleteTargetFile(archive, true)
  if (!(await downloadTargetFile(address, true, archive))) throw new Error('did not arrive')
  const { studs, errMsg } = await unzipArchive(archive, '_doc/musicHP/')
  if (!studs) throw errMsg
}

/**
 * Scores stay on the phone until their level has a newer version; only the level that the user practises is looked after
 * here, the syllabus wizard sees to the others.
 */
async function renewLevel(resName: string, catalogue: ExamType[], items: ResourceItem[]) {
  const chosen = await getTrainIndexStorage()
  if (!chosen || `${chosen.instrumentName}.json` !== resName || !(await isExistTargetFile(`musicJSON/${resName}`)))
    return
  const { instrumentName, typeIndex, levelIndex } = chosen
  const levelIn = (types: ExamType[]) => types[typeIndex]?.content?.[0]?.level?.[levelIndex]

  const level = levelIn(catalogue)
  const resVer = versionOf(level?.version)
  if (!level || resVer <= versionOf(levelIn(JSON.parse(await readJson(instrumentName)))?.version)) return

  const pieces = level.trainList.flatMap((item) => (item.scaleList?.length ? item.scaleList : [item]))
  markOutdated(pieces.map(({ id }) => id))
  const key = `${instrumentName}-${catalogue[typeIndex]!.typeNameEng}-${levelIndex + 1}`
  const old = items.findIndex((item) => item.resName === key)
  put({ downloadFlag: 0, resName: key, resType: 'XML', resUrl: '', resVer }, items, old)
}
