import type { ExamType, Instrument } from '@/data/catalogue'
import { errorJSON } from '@/data/values'
import { storage, type CatalogueRow } from '@/phone'
import { useAppStore } from '@/store'
import { readJson, writeFile } from '../files'
import type { StartTrace } from './trace'

/** Puts the instruments with their exam catalogues into the store, from the files on the phone. */
export async function loadCatalogue(trace: StartTrace = {}) {
  trace.stepHistory = 'step_read music total before'
  const total = await read<Instrument[]>('musicTotal')
  trace.stepHistory = 'step_read music total success'

  const catalogue = await Promise.all(
    total.map(async ({ disableFlag, name, engName }): Promise<CatalogueRow> => {
      const file = disableFlag === '0' ? undefined : await read<ExamType[]>(engName).catch(() => undefined)
      if (!file) return { disableFlag: '0', name, engName, info: {} }
      return { disableFlag, name, engName, info: file }
    }),
  )
  useAppStore().setMusicALLJSON(catalogue)
  const kept = { arry: catalogue }
  // 180 KB that seldom change
  if (storage.text('musicALLJSON') !== JSON.stringify(kept)) storage.set('musicALLJSON', kept)
}

async function read<T extends unknown[]>(name: string): Promise<T> {
  try {
    const content = JSON.parse(await readJson(name))
    // a gateway's answer, kept by an earlier version of the app
    if (!Array.isArray(content)) throw new Error('no list')
    return content as T
  } catch (error) {
    console.error('catalogue: ', name, errorJSON(error))
    return restore(name)
  }
}

/** Writes the built-in copy of a file that is missing or broken. The next start fetches the published one. */
async function restore<T>(name: string) {
  const { builtInMusicJSON } = await import('@/data/catalogue')
  const content = (builtInMusicJSON as Record<string, unknown>)[name]
  if (!content) throw new Error(`There is no catalogue ${name}.`)
  await writeFile('musicJSON', `${name}.json`, JSON.stringify(content))

  const installed = storage.get('resourceList')
  if (installed) {
    const resourceList = installed.resourceList.filter(({ resUrl }) => !resUrl.endsWith(`/${name}.json`))
    storage.set('resourceList', { packageVer: '-1', resourceList })
  }
  return content as T
}
