import { tokensOf, type Entry } from './rhythmStaff'

/** Notes one after another; the cursor stands before the entry of its number. */
export interface TokenRow {
  entries: Entry[]
  cursor: number
}

export const tokenRowOf = (entries: Entry[]): TokenRow => ({ entries, cursor: entries.length })

/** A touch on a note leads behind it: there it can be dotted or deleted. Only its left edge leads before it. */
export const moveBehind = ({ entries }: TokenRow, at: number): TokenRow => ({
  entries,
  cursor: Math.min(Math.floor(at + 0.8), entries.length),
})

/** A few more than the answer has. */
const SPARE = 3

/** A key of the keypad; `expected` is how many tokens the right answer has. */
export function pressKey(row: TokenRow, key: string, expected: number): TokenRow {
  const { entries, cursor } = row
  const before = entries[cursor - 1]
  if (key === 'delete') return before ? { entries: entries.toSpliced(cursor - 1, 1), cursor: cursor - 1 } : row
  if (tokensOf(entries).length > expected + SPARE) return row
  if (key !== 'point') return { entries: entries.toSpliced(cursor, 0, { tone: key, point: 0 }), cursor: cursor + 1 }
  if (!before || before.tone === 'barLine') return row
  return { entries: entries.with(cursor - 1, { ...before, point: 1 }), cursor }
}
