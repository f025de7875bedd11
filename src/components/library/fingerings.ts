import { MUSIC_BASE_URL } from '@/data/config'
import { errorJSON } from '@/data/values'
import { files } from '@/phone'
import { downLoadFiles, getServerResourceList } from '@/services/files'

/** Fetches the fingering charts that the score store has for these instruments; a failure is only logged. */
export async function fetchFingerings(instruments: string[]) {
  const offered = (await getServerResourceList()) || undefined
  const packages = [...new Set(instruments)]
    .map((instrument) => `${instrument}HP.zip`)
    .filter((name) => files.isName(name) && offered?.resourceList.some(({ resName }) => resName === name))
  const items = packages.map((name) => ({
    localUrl: `_doc/musicHP/${name}`,
    netUrl: `${MUSIC_BASE_URL}/musicHP/${name}`,
  }))
  if (items.length) await downLoadFiles(items).catch((error) => console.error('fingerings: ', errorJSON(error)))
}
