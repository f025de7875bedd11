import { errorJSON } from '@/data/values'
import { device, files, plugins, storage, type ResourceList } from '@/phone'
import {
  asResourceLoad,
  asResourceMusicHandPositionHPLoad,
  getResourceStorage,
  unzipArchive,
  unzipFolderOf,
} from '../files'

/** What is installed on the phone; the very first start installs what the app brings along. */
export const installedResources = async (): Promise<ResourceList> => (await getResourceStorage()) ?? install()

async function install(): Promise<ResourceList> {
  const isApple = device.info().system === 'iOS'
  storage.set('isLaunchFirstTime', isApple ? 'false' : 'true')
  try {
    const { fullPath } = await files.root('PUBLIC_DOCUMENTS')
    const { packageVer, resourceList } = await (isApple ? getResourceFromBundle : asResourceLoad)(fullPath)
    const installed = { packageVer, resourceList: resourceList.map((item) => ({ ...item, downloadFlag: '1' })) }
    storage.set('resourceList', installed)
    await unpackScores(installed)
    return installed
  } catch (error) {
    console.error('built-in resources: ', errorJSON(error))
    // every published package is newer
    return { packageVer: '-1', resourceList: [] }
  }
}

/** iPhones bring them as a native class, which ends at `asResourceLoad` as well (`src/app/resourceBundle.ts`). */
async function getResourceFromBundle(fullPath: string): Promise<ResourceList> {
  const bundle = await plugins.create('tolvResourceBundle')
  return JSON.parse(await bundle.ResourceBundle(fullPath))
}

async function unpackScores({ resourceList }: ResourceList) {
  for (const { resName, resUrl } of resourceList) {
    if (!resUrl.endsWith('.zip')) continue
    const archive = `_documents/musicXML/${resName}.zip`
    const { studs, errMsg } = await unzipArchive(archive, unzipFolderOf(archive))
    if (!studs) console.error('unzip: ', archive, errorJSON(errMsg))
  }
}

/** Sees to it that the fingering charts on the phone are those of this version of the app. */
export async function initMusicHandPositionJSON(): Promise<boolean> {
  try {
    return (await hasBuiltInCharts()) || (await asResourceMusicHandPositionHPLoad())
  } catch (error) {
    console.error('fingering charts: ', errorJSON(error))
    return false
  }
}

async function hasBuiltInCharts() {
  const { builtInHandPosition } = await import('@/data/handPosition')
  const same = Object.entries(builtInHandPosition).map(async ([engName, chart]) => {
    const text = await files.readText(`_documents/musicHandPosition/${engName}HP.json`).catch(() => '')
    return text === JSON.stringify(chart)
  })
  return (await Promise.all(same)).every(Boolean)
}
