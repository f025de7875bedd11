import { NEWEST, USER } from './keys'
import { type AnyTable, PRACTICE, targetsOf } from './tables'

/** A text in SQL. */
export const quoted = (text: string) => `'${text.replaceAll("'", "''")}'`

const WHOLE = `id || ' ' || datetime(created / 1000, 'unixepoch', 'localtime') || ' ' || body`
/** Columns by which people tell rows apart, the best ones first. */
export const NAMES = [
  'remarkName',
  'nickName',
  'name',
  'courseName',
  'bandName',
  'musicScoreName',
  'albumName',
  'title',
  'key',
]
const NAME = `json_extract(body, ${[...NAMES, 'mobilePhoneNumber'].map((name) => `'$.${name}'`).join()})`
/** A homework's room has its name from the member, and that one from somebody's profile. */
const DEEPEST = 2

/** The rows in which a word stands, or in the name of what they point to; of practice, those of the user with this id. */
export function rowsWith(table: AnyTable, word: string): string {
  const all = `SELECT id, updated FROM row WHERE class = '${table}'`
  if (!word)
    return PRACTICE.includes(table) ? `${all.replace('class', '+class')} ORDER BY rowid DESC LIMIT ${NEWEST}` : all
  if (PRACTICE.includes(table)) return `${all} AND ${USER} = ${quoted(word)}`
  return `${all} AND id IN (${idsWith(table, quoted(JSON.stringify(word).slice(1, -1)), WHOLE)})`
}

function idsWith(table: AnyTable, word: string, text: string, depth = 0): string {
  const having = `SELECT id FROM row WHERE class = '${table}' AND instr(lower(${text}), lower(${word}))`
  const pointing = (target: AnyTable) =>
    `SELECT key.id FROM (${idsWith(target, word, NAME, depth + 1)}) AS named
     CROSS JOIN key ON class = '${table}' AND value = named.id`
  return [having, ...(depth < DEEPEST ? targetsOf(table).map(pointing) : [])].join(' UNION ')
}
