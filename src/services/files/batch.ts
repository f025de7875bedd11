import { lastPart } from '@/data/paths'
import { errorJSON } from '@/data/values'
import { storage, zip, type ResourceItem } from '@/phone'
import { downloadTargetFile } from './download'
import { deleteTargetFile, isExistFile, staysInside } from './localFiles'
import { batch, clearProgress } from './progress'
import { getResourceStorage, getServerResourceList } from './resourceLists'

export interface DownloadItem {
  localUrl: string
  netUrl: string
}

let currentDownloadPath = ''

/**
 * Fetches the files that the phone lacks, one after the other, unpacks archives and records what the version file lists.
 * Rejects with the addresses that did not arrive, once all others have.
 */
export async function downLoadFiles(items: DownloadItem[]): Promise<true> {
  const server = await getServerResourceList()
  if (server === false) throw items.map(({ netUrl }) => netUrl)

  clearProgress()
  const missing: string[] = []
  const arrived: string[] = []
  batch.count = items.length
  for (const [i, item] of items.entries()) {
    batch.index = i + 1
    if (await isExistFile(item.localUrl)) continue
    if (await fetchItem(item)) arrived.push(lastPart(item.netUrl))
    else missing.push(item.netUrl)
  }
  batch.count = batch.index = 1

  const offered = server?.resourceList ?? []
  await record(arrived.flatMap((name) => offered.find(({ resName }) => resName === name) ?? []))
  if (missing.length) throw missing
  return true
}

async function fetchItem({ localUrl, netUrl }: DownloadItem) {
  currentDownloadPath = localUrl
  const arrived = await downloadTargetFile(netUrl, true, localUrl)
  currentDownloadPath = ''
  if (arrived && lastPart(netUrl).indexOf('.zip') > 0) await unpack(localUrl)
  return arrived
}

/** The archive goes whether it could be unpacked or not: the next batch then fetches it anew. */
async function unpack(archive: string) {
  const { errMsg, studs } = await unzipArchive(archive, unzipFolderOf(archive))
  if (!studs) console.error('unzip: ', archive, errorJSON(errMsg))
  await deleteTargetFile(archive, true).catch(console.error)
}

/** An archive's own folder; a score package has one in it, named by what stands before the first "-" of its name. */
export function unzipFolderOf(archive: string) {
  const name = lastPart(archive)
  const folder = archive.slice(0, archive.length - name.length)
  const isScorePackage = archive.includes('musicXML') && !archive.includes('musicHP')
  return isScorePackage ? `${folder}${name.replace('.zip', '').split('-')[0]}/` : folder
}

export async function unzipArchive(archive: string, folder: string): Promise<{ studs: boolean; errMsg: unknown }> {
  try {
    if (!staysInside(folder)) throw new Error(`${folder} leaves its folder`)
    await zip.extract(archive, folder)
    return { studs: true, errMsg: 'ok' }
  } catch (errMsg) {
    return { studs: false, errMsg }
  }
}

/** Without a stored list nothing is installed yet, and the start will say what is. */
async function record(arrived: ResourceItem[]) {
  const stored = await getResourceStorage()
  if (!stored?.resourceList || !arrived.length) return
  for (const { downloadFlag, resName, resType, resVer, resUrl } of arrived) {
    const item = { downloadFlag, resName, resType, resVer, resUrl: resUrl + resName }
    const old = stored.resourceList.findIndex((other) => other.resName === resName)
    stored.resourceList.splice(old < 0 ? stored.resourceList.length : old, 1, item)
  }
  storage.set('resourceList', stored)
}

/**
 * For a cancelled batch: takes away what the download being aborted has left. A finished file stays. It matters for a batch
 * in the background alone: the window with the button shows `fetchFiles`, whose paths aren't known here.
 */
export function deleteDownLoadFile() {
  if (currentDownloadPath) deleteTargetFile(currentDownloadPath, true).catch(console.error)
}
