import type { ExamType, PieceExtras } from '@/data/catalogue/types'
import { storage, type CatalogueRow } from '@/phone'
import { useAppStore } from '@/store'

const NOTHING_LOADED = { marginTop: 0, zoom: 0.7, between: 7 }
const DEFAULT_LAYOUT = { marginTop: 20, zoom: 0.7, between: 7 }

/**
 * The entry at the place that a score id names: instrument, exam type, level, item and perhaps sub-item, counted from 1.
 * Ids of cloud scores come here too, and catalogue files from the score store may lack any part.
 */
function entryOf({ info }: CatalogueRow, id: string) {
  const [, typeName, level, item, subItem] = id.split('-')
  const types = Array.isArray(info) ? (info as ExamType[]) : []
  const levels = types.find((type) => type.typeNameEng === typeName)?.content?.[0]?.level
  const entry = levels?.[Number(level) - 1]?.trainList?.[Number(item) - 1]
  return subItem === undefined ? entry : entry?.scaleList?.[Number(subItem) - 1]
}

const instrumentOf = (catalogue: CatalogueRow[], id: string) =>
  catalogue.find((row) => row.engName === id.split('-')[0])

/** Reading the stored copy takes milliseconds, and lists ask for the name of every row. */
function loadedCatalogue() {
  const { musicALLJSON } = useAppStore()
  if (musicALLJSON.length) return musicALLJSON
  return storage.get('MUSIC_ALL_JSON_DETAIL') ?? []
}

/** The id itself when the catalogue has no such piece; nothing when it has no such instrument. */
export function getMusicNameById(id: string) {
  const instrument = instrumentOf(loadedCatalogue(), id)
  return instrument ? (entryOf(instrument, id)?.name ?? id) : ''
}

/** Where the score page places the piece's picture. */
export function getMusicPagePara(id: string, deviceClass: 'iPad' | 'phone') {
  const instrument = instrumentOf(useAppStore().musicALLJSON, id)
  if (!instrument) return { ...NOTHING_LOADED }
  const entry: PieceExtras = entryOf(instrument, id) ?? {}
  const [marginTop, zoom, between] = (
    deviceClass === 'iPad'
      ? [entry.iPadmarginTop, entry.iPadzoom, entry.iPadbetween]
      : [entry.marginTop, entry.zoom, entry.between]
  ).map(Number)
  return marginTop && zoom && between ? { marginTop, zoom, between } : { ...DEFAULT_LAYOUT }
}
