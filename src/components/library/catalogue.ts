import type { ExamType } from '@/data/catalogue'
import type { CatalogueRow } from '@/phone'
import { arriving } from '@/phone/arriving'
import { useAppStore } from '@/store'

/** The instruments with their exams; the few that come with the app while no others are loaded. */
export async function examCatalogue(): Promise<CatalogueRow[]> {
  const { musicALLJSON } = useAppStore()
  if (musicALLJSON.length) return musicALLJSON
  const { MusicTotalDefault } = await arriving(import('@/data/catalogue/fallback'))
  return MusicTotalDefault.map((row) => ({ disableFlag: '1', ...row }))
}

/** An instrument that isn't open yet has none. */
export const examTypesOf = (instrument?: CatalogueRow): ExamType[] =>
  Array.isArray(instrument?.info) ? instrument.info : []

/** Searches by id reject with nothing when there is nothing. */
export function nothingFound(error: unknown): undefined {
  if (error) throw error
}
