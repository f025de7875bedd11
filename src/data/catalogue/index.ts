import { musicTotal } from './instruments'
import { catalogues } from './pieces'
import type { ExamType } from './types'
import { builtInVersion } from './version'

export type * from './types'
export { pieceOf } from './pieces'
export { musicTotal }

/** The offline seed of the catalogue folder: the instrument list, each instrument's catalogue, the version record. */
export const builtInMusicJSON = {
  musicTotal,
  ...(Object.fromEntries(Object.entries(catalogues).map(([name, { types }]) => [name, types])) as Record<
    string,
    ExamType[]
  >),
  version: builtInVersion,
}
