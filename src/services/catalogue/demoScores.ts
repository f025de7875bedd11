import type { DemoScoreConfig } from '@/data/catalogue/demoScores'
import { MUSIC_BASE_URL } from '@/data/config'
import { errorJSON, parseJSONStr } from '@/data/values'
import { arriving } from '@/phone/arriving'
import { readJson, writeFile } from '../files'
import { fetchFresh, type ServiceResult } from '../request'

const NAME = 'demoScoreConfig'

/** Fetches the score store's list of demonstration pieces; without one there, a copy must be on the phone already. */
export async function downloadDemoScoreJson(): Promise<ServiceResult> {
  try {
    const address = `${MUSIC_BASE_URL}/musicJSON/${NAME}.json`
    const config = await fetchFresh<Partial<DemoScoreConfig> | undefined>(address)
    if (config?.scoreJson?.length) await writeFile('musicJSON', `${NAME}.json`, JSON.stringify(config))
    else await readJson(NAME)
    return { code: '0000', info: '', data: undefined }
  } catch (error) {
    console.error('unknown error', errorJSON(error))
    return { code: '9999', info: '' }
  }
}

/** One demonstration piece for each instrument. */
export async function getDemoScoreConfigJson(): Promise<DemoScoreConfig> {
  const stored = await readJson(NAME).catch((error: unknown) => {
    console.error('unknown error', errorJSON(error))
    return ''
  })
  const config = parseJSONStr<Partial<DemoScoreConfig> | null>(stored)
  if (config?.scoreJson?.length) return config as DemoScoreConfig
  return (await arriving(import('@/data/catalogue/demoScores'))).demoScoreConfig
}
