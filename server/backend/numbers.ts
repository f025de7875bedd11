import type { Rows } from './rows'
import type { AnyTable, Row } from './tables'

/** Their numbers open camps and rooms. */
const NUMBERED: AnyTable[] = ['musicCamp', 'campMember', 'musicClassRoom']

const numberOf = (row: Row | undefined) => {
  const { campNo, code } = Object(row) as { campNo?: number; code?: string }
  return String(campNo ?? code ?? '')
}

/** Remembers the number of a row that goes, or gets another one, so that nobody else is ever given it. */
export function keepNumber(table: AnyTable, before: Row | undefined, after: Row | undefined, rows: Rows) {
  const number = numberOf(before)
  const now = new Date()
  if (NUMBERED.includes(table) && number && number !== numberOf(after)) rows.put('_Number', number, {}, now, now)
}
