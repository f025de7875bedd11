import { computed, type Ref } from 'vue'
import type { Range } from '@/data/rows'
import { uniqueRows } from '@/data/values'
import { useLoaded } from './useLoaded'

/** A piece of a list, and how long all of it is. */
interface Piece<T> {
  results: T[]
  count: number
}
export interface Growing<T> {
  /** Absent until they have come. */
  rows: Readonly<Ref<T[] | undefined>>
  busy: Readonly<Ref<boolean>>
  failed: Readonly<Ref<boolean>>
  hasMore: Readonly<Ref<boolean>>
  load(): Promise<void>
  more(): Promise<void>
  /** For a row that was deleted. */
  drop(id: string): void
}

/** More than two screens. */
const STEP = 20
const MOST = 100

/**
 * A list that is read as far as people scroll; `GrowingList` shows it. Loaded again it stays as long as it was, so that
 * nobody loses their place.
 */
export function useGrowing<T extends { objectId: string }>(ask: (range: Range) => Promise<Piece<T>>): Growing<T> {
  /** Dropped since the list was last asked for: the answer may still have them. */
  const gone = new Set<string>()

  async function read(length: number): Promise<Piece<T>> {
    gone.clear()
    const pieces = Array.from({ length: Math.ceil(length / MOST) }, (_, i) =>
      ask({ skip: i * MOST, limit: Math.min(MOST, length - i * MOST) }),
    )
    const found = await Promise.all(pieces)
    const all = uniqueRows(found.flatMap(({ results }) => results))
    const results = all.filter(({ objectId }) => !gone.has(objectId))
    return { results, count: found[0]!.count - (all.length - results.length) }
  }
  async function readOn(from: number): Promise<Piece<T>> {
    const { results, count } = await ask({ skip: from - 1, limit: STEP + 1 })
    const known = content.value!.results
    const [last, ...next] = results
    // rows have come or gone meanwhile: then these aren't those that follow
    if (last?.objectId !== known.at(-1)?.objectId) return read(from + STEP)
    return { results: [...known, ...next], count: next.length ? count : known.length }
  }
  const { content, busy, failed, load } = useLoaded((from: number): Promise<Piece<T>> =>
    from ? readOn(from) : read(Math.max(STEP, content.value?.results.length ?? 0)),
  )

  const rows = computed(() => content.value?.results)
  const hasMore = computed(() => !!rows.value && rows.value.length < content.value!.count)
  const more = async () => {
    if (!busy.value && hasMore.value) await load(rows.value!.length)
  }
  function drop(id: string) {
    gone.add(id)
    const { results, count } = content.value!
    content.value = { results: results.filter(({ objectId }) => objectId !== id), count: count - 1 }
  }
  return { rows, busy, failed, hasMore, load: () => load(0), more, drop }
}
