/*
 * Turns the text of a route into an entry of the route table and the query its page receives. The
 * path is tried as it stands, then relative to the page `from`. Texts in the address are decoded
 * once, while values passed as an object are only made into strings.
 */
import type { Query, QueryInput } from './contract'

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // "100%" was never encoded
  }
}

function readQuery(text: string): Query {
  const pairs = text.split('&').filter(Boolean)
  return Object.fromEntries(
    pairs.map((pair) => {
      // Only the first "=" separates: `url=a?b=c` gives `a?b=c`, and a lone `flag` gives "".
      const [key = '', ...value] = pair.split('=')
      return [decoded(key), decoded(value.join('='))]
    }),
  )
}

const asTexts = (query: QueryInput): Query =>
  Object.fromEntries(Object.entries(query).flatMap(([key, value]) => (value === undefined ? [] : [[key, `${value}`]])))

/** `../b/b` from `pages/a/a` is `pages/b/b`. */
function resolve(path: string, from: string) {
  const parts = path.startsWith('/') ? [] : from.split('/').slice(0, -1)
  for (const part of path.split('/')) {
    if (part === '..') parts.pop()
    else if (part && part !== '.') parts.push(part)
  }
  return parts.join('/')
}

/** Finds what a route text means on the page `from`; a whole route needs no "/" in front. */
export function findRoute<R extends { route: string }>(routes: R[], text: string, query: QueryInput, from = '') {
  const [path = '', ...rest] = text.split('?')
  const find = (route: string) => routes.find((r) => r.route === route)
  const found = find(path) ?? find(resolve(path, from))
  // Passed values win over those in the text: `?a=1` with `{ a: 2 }` gives "2".
  return found && { route: found, query: { ...readQuery(rest.join('?')), ...asTexts(query) } }
}
