/** Deep equality of plain data: 1 is not "1", a list is no record. */
export function equalsObj(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length && keys.every((key) => Object.hasOwn(b, key) && equalsObj(a[key], b[key]))
  )
}
const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** So many different places of a list, or all, in random order. */
export function pickDistinct(count: number, { length }: { length: number }): number[] {
  const places = Array.from({ length }, (_, place) => place)
  return shuffleArr(places).slice(0, Math.max(0, count))
}

/** Shuffles in place. */
export function shuffleArr<T>(list: T[]): T[] {
  for (let last = list.length - 1; last > 0; last--) {
    const other = Math.floor(Math.random() * (last + 1))
    ;[list[last], list[other]] = [list[other]!, list[last]!]
  }
  return list
}
