import { randomBytes } from 'node:crypto'
import type { Given } from '../../src/data/backend'
import type { AnyTable, Row } from './tables'
import { localText } from './time'

/** A row with its times to the millisecond; the row itself shows seconds. */
export interface Entry<T extends AnyTable = AnyTable> {
  row: Row<T>
  created: Date
  updated: Date
  /** In characters. */
  size: number
}

export function entryOf(id: string, columns: object, created: Date, updated: Date, size: number): Entry {
  const row = { ...columns, objectId: id, createdAt: localText(created), updatedAt: localText(updated) }
  return { row: row as unknown as Row, created, updated, size }
}

/** At random, since some rows are read by whoever has their link. */
export const newId = () => randomBytes(5).toString('hex')

/** What is written of a row, without what the server gives to it. */
export const columnsOf = <R extends Given>({
  objectId: _id,
  createdAt: _created,
  updatedAt: _updated,
  ...columns
}: R) => columns
