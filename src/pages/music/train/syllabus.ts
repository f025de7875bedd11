import type { ScaleListItem, TrainListItem } from '@/data/catalogue'
import { examTypesOf } from '@/components/library/catalogue'
import type { CatalogueRow, TrainIndex } from '@/phone'
import { scoreOutOf } from '@/services/catalogue'
import type { PieceRecord } from '@/practice'

export interface Level {
  title: string
  pieces: TrainListItem[]
  /** What the ids of its pieces begin with. */
  place: { instrument: string; type: string; level: number }
}

/** Nothing when no level is chosen, or the catalogue no longer has it. */
export function levelOf(instrument: CatalogueRow, { typeIndex, levelIndex }: TrainIndex): Level | undefined {
  const type = examTypesOf(instrument)[typeIndex]
  const content = type?.content[0]
  const level = content?.level[levelIndex]
  if (!type || !content || !level) return
  return {
    title: type.typeName ? `${level.font}/${type.typeName}` : level.font,
    pieces: level.trainList ?? [],
    place: { instrument: content.musicInstrument, type: type.typeNameEng, level: levelIndex + 1 },
  }
}

/** What the user's runs of one piece come to. */
export interface Practised {
  best: string | number
  time: string
  count: number
  lastDay: string
}

export const practisedOf = (run: PieceRecord): Practised => ({
  best: scoreOutOf(run.compositeMaxScore, run.maxPossible),
  time: `${run.stayTime}m`,
  count: run.count,
  lastDay: run.trainStartDate.slice(0, 10).replaceAll('-', '.'),
})

/** By score id. */
export type PractisedPieces = Map<string, Practised>

interface Entry {
  piece: TrainListItem
  number: number
}
export type Group = Entry & { subPieces: ScaleListItem[] }

/** A group has a card of its own; pieces between groups share one. */
export function cardsOf(pieces: TrainListItem[]): (Group | Entry[])[] {
  const cards: (Group | Entry[])[] = []
  pieces.forEach((piece, index) => {
    const entry = { piece, number: index + 1 }
    const last = cards.at(-1)
    if (piece.scaleList) cards.push({ ...entry, subPieces: piece.scaleList })
    else if (Array.isArray(last)) last.push(entry)
    else cards.push([entry])
  })
  return cards
}
