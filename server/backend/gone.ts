import type { Pointer } from '../../src/data/backend'
import type { Rows } from './rows'
import type { AnyTable, Row } from './tables'

/** Their numbers open camps and rooms. */
const NUMBERED: AnyTable[] = ['musicCamp', 'campMember', 'musicClassRoom']

const numberOf = (row: Row | undefined) => {
  const { campNo, code } = Object(row) as { campNo?: number; code?: string }
  return String(campNo ?? code ?? '')
}

/** Of the note that somebody has been taken out of a band. */
export const leftId = (...[band, member]: (Pointer | undefined)[]) => `${band?.objectId} ${member?.objectId}`

/**
 * Remembers what a row leaves behind that goes, or changes: its number, so that nobody else is ever given it, and who was in
 * a band.
 */
export function rememberGone(table: AnyTable, before: Row | undefined, after: Row | undefined, rows: Rows) {
  const number = numberOf(before)
  const now = new Date()
  if (NUMBERED.includes(table) && number && number !== numberOf(after)) rows.put('_Number', number, {}, now, now)
  if (table !== 'bandUserRelation' || after) return
  const { band, member } = before as Row<typeof table>
  rows.put('_Left', leftId(band, member), { at: now.getTime() }, now, now)
}
