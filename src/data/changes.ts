import type { Person } from './backend'

/**
 * Tells what differs from what was read: only that is written, over what others write meanwhile. What has differed once
 * stays in it, since an earlier try may be stored although its answer was lost.
 */
export function changesSince<T extends object>(before: T) {
  const touched = new Set<keyof T>()
  return (now: T): Partial<T> => {
    const keys = Object.keys({ ...before, ...now }) as (keyof T)[]
    for (const key of keys) if (now[key] !== before[key]) touched.add(key)
    return Object.fromEntries([...touched].map((key) => [key, now[key]])) as Partial<T>
  }
}

export interface Exchange {
  came: Person[]
  /** Their ids. */
  went: string[]
}
/** The same for a list of people: who comes and who goes. */
export function exchangeSince(before: Person[]) {
  const idsOf = (people: Person[]) => Object.fromEntries(people.map(({ objectId }) => [objectId, true]))
  const changes = changesSince(idsOf(before))
  return (now: Person[]): Exchange => {
    const changed = changes(idsOf(now))
    const went = Object.keys(changed).filter((id) => !changed[id])
    return { came: now.filter(({ objectId }) => changed[objectId]), went }
  }
}
