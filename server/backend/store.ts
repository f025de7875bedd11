import type { TableName } from '../../src/data/backend'
import type { Settings } from '../settings'

export type Row = { objectId: string; createdAt: string; updatedAt: string } & Record<string, unknown>

/** The backend's tables. Everything that writes rows, the routes and the outside duties alike, goes through it. */
export interface Store {
  find(
    table: TableName,
    query?: { where?: object; include?: string; keys?: string; order?: string; limit?: number; skip?: number },
  ): Row[]
  get(table: TableName, id: string): Row | undefined
  create(table: TableName, row: object, given?: { objectId?: string; createdAt?: string }): Row
  /** Columns with their new value or an operation (`__op`). */
  update(table: TableName, id: string, changes: object): Row
  remove(table: TableName, id: string): void
  /** Several writes as one: all of them, or none. */
  together<T>(write: () => T): T
  close(): void
}

export function openStore(_settings: Settings): Store {
  throw new Error('not there yet')
}
