import { files, type ResourceItem } from '@/phone'
import { writeFile } from './localFiles'

type BuiltInItem = Omit<ResourceItem, 'downloadFlag'>

async function put(what: string, folder: string, name: string, content: unknown) {
  const path = `${files.toFullPath('_documents')}${name}`
  await writeFile(folder, name, JSON.stringify(content)).catch((error: string) => {
    throw error === 'write  error' ? `${what} ${path} error` : error
  })
}

/** Puts the built-in catalogues on the phone as files, and answers what is installed then. */
export async function asResourceLoad(): Promise<{ packageVer: string; resourceList: BuiltInItem[] }> {
  // by far the largest data of the app, and read on the very first start alone
  const { builtInMusicJSON, examTypes } = await import('@/data/catalogue')
  const { musicTotal, version } = builtInMusicJSON
  const open = musicTotal.filter(({ disableFlag }) => disableFlag !== '0')
  await Promise.all([
    ...open.map(({ engName }) => put('write', 'musicJSON', `${engName}.json`, examTypes[engName])),
    put('write', 'musicJSON', 'musicTotal.json', musicTotal),
    put('write', 'musicJSON', 'version.json', version),
  ])
  const resourceList = musicTotal.map(({ engName, version: resVer }): BuiltInItem => {
    const resName = `${engName}.json`
    return { resName, resType: 'json', resVer, resUrl: `musicJSON/${resName}` }
  })
  return { packageVer: version.resourceList.packageVer, resourceList }
}

/** Puts the built-in fingering charts on the phone as files, over those that are there. */
export async function asResourceMusicHandPositionHPLoad(): Promise<true> {
  const { builtInHandPosition } = await import('@/data/handPosition')
  for (const [engName, chart] of Object.entries(builtInHandPosition))
    await put('write handPosition', 'musicHandPosition', `${engName}HP.json`, chart)
  return true
}
