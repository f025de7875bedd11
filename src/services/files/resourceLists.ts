import { errorJSON } from '@/data/values'
import { storage, type ResourceList } from '@/phone'
import { downloadTargetFile } from './download'
import { isExistTargetFile, readJson } from './localFiles'

/** What is installed; `null` when nothing readable is stored. */
export const getResourceStorage = async (): Promise<ResourceList | null> => storage.get('resourceList')

/** What the version file offers, `undefined` when it has no list; `false` when the file can be neither read nor had. */
export async function getServerResourceList(): Promise<ResourceList | undefined | false> {
  const path = 'musicJSON/version.json'
  try {
    if (!(await isExistTargetFile(path))) await downloadTargetFile(path)
    return JSON.parse(await readJson('version')).resourceList
  } catch (error) {
    console.error('version file: ', errorJSON(error))
    return false
  }
}
