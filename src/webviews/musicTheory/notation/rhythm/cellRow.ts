import type { Family, Questioninfo, ToneNote } from '../../shared/records'
import { dataDict } from '../../shared/tables/rhythmCells'
import type { Item } from '../../shared/parseNotes'

export type CellEntry = NonNullable<Questioninfo['selectBuList']>[number]
export type Cell = Exclude<CellEntry, 'barLine'>

/** Cells and bar lines one after another. The cursor stands before the entry of its number, or has chosen it. */
export interface CellRow {
  entries: CellEntry[]
  cursor: number
  isChosen: boolean
}

export const FAMILY_NAMES: Record<Family, string> = {
  tempo: '基本',
  tempopoint: '附点',
  tempocut: '切分',
  tempohold: '休止符',
}

const MOST = 9

export const rowOf = (entries: CellEntry[] = []): CellRow => ({ entries, cursor: entries.length, isChosen: false })

/** A tap on the row: beyond its end one goes on writing. */
export const moveTo = ({ entries }: CellRow, cursor: number): CellRow =>
  cursor < entries.length ? { entries, cursor, isChosen: true } : rowOf(entries)

export function enterCell(row: CellRow, cell: Cell): CellRow {
  const { entries, cursor, isChosen } = row
  if (isChosen) return entries[cursor] === 'barLine' ? row : { ...row, entries: entries.with(cursor, cell) }
  if (entries.length >= MOST) return row
  return { entries: entries.toSpliced(cursor, 0, cell), cursor: cursor + 1, isChosen }
}

/** At the cursor, or behind the chosen cell. Two never stand side by side, and none before all notes. */
export function enterBarLine(row: CellRow): CellRow {
  const { entries, cursor, isChosen } = row
  const place = isChosen ? cursor + 1 : cursor
  if (!place || entries.slice(place - 1, place + 1).includes('barLine')) return row
  return { entries: entries.toSpliced(place, 0, 'barLine'), cursor: place + 1, isChosen: false }
}

/** What is chosen, or what stands before the cursor. */
export function remove(row: CellRow): CellRow {
  const { entries, cursor, isChosen } = row
  const place = isChosen ? cursor : cursor - 1
  if (place < 0) return row
  return { entries: entries.toSpliced(place, 1), cursor: place, isChosen: false }
}

/** A heard line ends with a bar line, whether or not the pupil wrote it. */
export const closed = (entries: CellEntry[]): CellEntry[] =>
  entries.length && entries.at(-1) !== 'barLine' ? [...entries, 'barLine'] : entries

const cellOf = ({ type, index }: Cell) => dataDict[type][index]!.toneList

export const itemsOfEntry = (entry: CellEntry): Item[] => (entry === 'barLine' ? ['barLine'] : cellOf(entry))

/** As it sounds, and as the answer is kept. A line before all notes belongs to none. */
export function notesOf(entries: CellEntry[]): ToneNote[] {
  const notes: ToneNote[] = []
  for (const entry of entries) {
    if (entry !== 'barLine') notes.push(...cellOf(entry))
    else if (notes.length) notes.push({ ...notes.pop()!, barLine: '1' })
  }
  return notes
}
