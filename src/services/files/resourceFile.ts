import { MUSIC_BASE_URL } from '@/data/config'
import { download } from '@/phone'
import { isExistTargetFile, staysInside } from './localFiles'

/** Catalogue files by their path in the score store, which begins with "/". */
export const resourceFile = {
  isExistLocalJSONFile: (name: string) => isExistTargetFile(`musicJSON/${name}`),

  async downloadFileByResUrl(path: string): Promise<boolean> {
    if (!staysInside(path)) return false
    const { status } = await download(MUSIC_BASE_URL + path, `_documents${path}`).finished
    return status === 200
  },
}
