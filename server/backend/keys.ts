import { type AnyTable, PRACTICE } from './tables'
import { dateValue, timeOf } from './time'
import { isDate, isFields, isPointer, type Fields } from './values'

/** Columns by which rows are looked for, besides those of ids. A question that names none of them reads its whole table. */
const TELLING = ['username', 'mobilePhoneNumber', 'phone', 'code', 'campNo', 'draft', 'order', 'mchOrderNo', 'user']
/** Here a question names the first day and the last one. */
const DAYS = ['lessonDate', 'startDate']
/** Most rows are those of practice. An index of its own knows whose they are. */
export const USER = `json_extract(body, '$.userId')`
/** Rows of practice for a question that names no user. */
export const NEWEST = 1000
const WITHOUT_KEYS: AnyTable[] = [...PRACTICE, '_Board']

const texts = (names: string[]) => names.map((name) => `'${name}'`).join()

const hasKeys = (row: string) => `${row}.class NOT IN (${texts(WITHOUT_KEYS)})`

/** The keys of rows, in SQL: the ids, wherever they stand, and what is in the columns above. */
const keysOf = (row: string, rows = '') => `
  SELECT DISTINCT class, iif(place IN (${texts(DAYS)}), place || ' ', '') || atom, id FROM (
    SELECT ${row}.class, ${row}.id, atom, CASE
      WHEN key = 'iso' OR typeof(key) = 'integer' THEN trim(substr(path, 3), '"')
      ELSE key
    END AS place
    FROM ${rows} json_tree(${row}.body) WHERE atom NOTNULL AND ${hasKeys(row)}
  ) WHERE place GLOB '*Id' OR place GLOB '*IdList' OR place IN (${texts([...TELLING, ...DAYS])})`
const forget = `DELETE FROM key WHERE (class, value, id) IN (${keysOf('old')})`
const know = `INSERT OR IGNORE INTO key ${keysOf('new')}`

/** Kept by SQLite itself, so they are right whoever writes into the file: another tool, or an earlier version of this server. */
export const KEYS = `
  DROP TRIGGER IF EXISTS made; DROP TRIGGER IF EXISTS changed; DROP TRIGGER IF EXISTS gone; DROP TABLE IF EXISTS key;
  CREATE TABLE key(class TEXT, value TEXT, id TEXT, PRIMARY KEY(class, value, id)) WITHOUT ROWID;
  CREATE TRIGGER made AFTER INSERT ON row BEGIN ${know}; END;
  CREATE TRIGGER changed AFTER UPDATE OF body ON row BEGIN ${forget}; ${know}; END;
  CREATE TRIGGER gone AFTER DELETE ON row BEGIN ${forget}; END;
  -- from one class to the next: those of practice would take minutes to read
  WITH RECURSIVE kind(class) AS (
    SELECT min(class) FROM row UNION ALL
    SELECT (SELECT min(class) FROM row WHERE class > kind.class) FROM kind WHERE kind.class != ''
  ) INSERT INTO key ${keysOf('row', `kind CROSS JOIN row ON ${hasKeys('kind')} AND row.class = kind.class CROSS JOIN`)}`

/** From one key to another, both included; mostly a single one. */
export type Span = [from: string, to: string]

/** The key that a value is in a column; none where such values have none. */
function keyAt(column: string, value: unknown): string {
  if (isPointer(value)) return value.objectId
  const text = isDate(value) ? dateValue(timeOf(value)).iso : typeof value === 'string' ? value : ''
  // numbers would stand in another order there
  if (DAYS.includes(column)) return text && `${column} ${text}`
  if (!/Id(List)?$/.test(column) && !TELLING.includes(column)) return ''
  return Number.isSafeInteger(value) ? `${value}` : text
}

/** Keys, one of which every row has that fulfils a condition; nothing where there may be some without. */
export function keysAsked(table: AnyTable, column: string, condition: unknown): Span[] | undefined {
  if (WITHOUT_KEYS.includes(table) && !['userId', 'objectId'].includes(column)) return undefined
  const { $in, $gt, $gte = $gt, $lt, $lte = $lt, $regex } = (isFields(condition) ? condition : {}) as Fields
  const [, start] = /^\^([\w -]+)$/.exec(String($regex)) ?? []
  if (start && TELLING.includes(column)) return [[start, `${start}\u{10ffff}`]]
  if (DAYS.includes(column) && ($gte || $lte))
    return [[keyAt(column, $gte) || `${column} `, keyAt(column, $lte) || `${column}!`]]
  const keys = (Array.isArray($in) ? $in : [condition]).map((value) => keyAt(column, value))
  return keys.every(Boolean) ? keys.map((key) => [key, key]) : undefined
}
