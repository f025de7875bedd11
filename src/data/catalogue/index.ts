import { musicTotal } from './instruments'
import { catalogues } from './pieces'
import type { ExamType } from './types'
import { builtInVersion } from './version'

export type * from './types'
export { pieceOf } from './pieces'
export { musicTotal }

/** Each instrument's catalogue, by its English name. */
export const examTypes: Record<string, ExamType[]> = Object.fromEntries(
  Object.entries(catalogues).map(([name, { types }]) => [name, types]),
)

/** The offline seed of the catalogue folder: the instrument list, the catalogues, the version record. */
export const builtInMusicJSON = { musicTotal, ...examTypes, version: builtInVersion }
