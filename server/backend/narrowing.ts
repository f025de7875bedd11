import { pointer, type TableName } from '../../src/data/backend'
import type { Sight } from './conditions'
import { keysAsked, type Span } from './keys'
import type { Asked } from './rows'
import type { AnyTable } from './tables'
import { timeOf } from './time'
import { GIVEN, isDate, isFields, type Fields } from './values'

/** Each further list costs more than it saves. */
const MOST_LISTS = 3

/** What narrows a question down, so that SQLite leaves out most rows. Those that it finds are still put to all conditions. */
export function askedIn(table: AnyTable, where: Fields, sight: Sight): Asked {
  const { $gt, $gte = $gt } = (isFields(where.updatedAt) ? where.updatedAt : {}) as Fields
  const keys = keysIn(table, where, sight).slice(0, MOST_LISTS)
  return { keys, since: isDate($gte) ? timeOf($gte).getTime() : 0, text: keys.length ? '' : textIn(where) }
}

/** Lists of keys, of each of which every match has one. */
const keysIn = (table: AnyTable, where: Fields, sight: Sight): Span[][] =>
  Object.entries(where).flatMap(([name, condition]) => {
    if (name === '$and') return (condition as Fields[]).flatMap((part) => keysIn(table, part, sight))
    if (name === '$or') {
      const parts = (condition as Fields[]).map((part) => keysIn(table, part, sight)[0])
      return parts.every((part) => !!part) ? [parts.flat()] : []
    }
    return [keysAsked(table, name, pointersIn(condition, sight))].filter((keys) => !!keys)
  })

/** Of a question for rows that point to others: which these are, where few have to be read for it. */
function pointersIn(condition: unknown, sight: Sight): unknown {
  const { className, where = {} } = Object(Object(condition).$inQuery) as { className?: TableName; where?: Fields }
  if (!className || !keysIn(className, where, NOBODY).length) return condition
  return { $in: sight.matching(className, where).map(({ row }) => pointer(className, row.objectId)) }
}
/** Tells whether there are keys without looking for rows. */
const NOBODY: Sight = { get: () => undefined, matching: () => [], isAmong: () => () => false }

/** The longest text that every match has in one of its columns. */
function textIn(where: Fields): string {
  const texts = Object.entries(where).map(([name, condition]) => {
    if (name === '$and') return longest((condition as Fields[]).map(textIn))
    if (name === '$or' || GIVEN.includes(name)) return ''
    const { $regex } = Object(condition) as { $regex?: unknown }
    // a pattern that is a plain text
    if (typeof $regex === 'string')
      return /^(\\\W|[^\\^$.*+?()[\]{}|])*$/.test($regex) ? $regex.replace(/\\(\W)/g, '$1') : ''
    return typeof condition === 'string' ? condition : ''
  })
  return longest(texts)
}
const longest = (texts: string[]) => texts.reduce((best, text) => (text.length > best.length ? text : best), '')
