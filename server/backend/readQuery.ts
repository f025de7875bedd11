import type { Query } from './query'
import { Refusal } from './refusal'

/** The query of an address, where every value is a text; an empty one and "null" count as not sent. */
export function readQuery(texts: Record<string, string | undefined>): Query {
  const { where, limit, skip, count, groupcount, include, keys, order, groupby } = Object.fromEntries(
    Object.entries(texts).filter(([, text]) => text && text !== 'null'),
  )
  return {
    where: where === undefined ? undefined : condition(where),
    limit: wholeNumber(limit),
    skip: wholeNumber(skip),
    count: isOn(count),
    groupcount: isOn(groupcount),
    ...{ include, keys, order, groupby },
  }
}

const isOn = (text?: string) => text === '1' || text === 'true'

function condition(text: string): object {
  let where
  const patterns: unknown[] = []
  try {
    where = JSON.parse(text, (name, value) => {
      if (name === '$regex') patterns.push(value)
      return value
    })
  } catch {
    throw new Refusal(102, 'the condition is no JSON')
  }
  patterns.forEach(checkPattern)
  return where
}

/** One that repeats or chooses can take for ever, and everybody would wait. Plain text and its place are enough to search. */
function checkPattern(pattern: unknown) {
  if (/[*+?{(|]/.test(String(pattern).replace(/\\./g, ''))) throw new Refusal(102, `too slow a pattern: ${pattern}`)
}

function wholeNumber(text?: string): number | undefined {
  if (text === undefined) return undefined
  if (!/^\d+$/.test(text)) throw new Refusal(102, `no number of rows: ${text}`)
  return Number(text)
}
