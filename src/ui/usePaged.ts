import { computed, type Ref } from 'vue'
import { useLoaded } from './useLoaded'

export interface Paged<T> {
  /** Those of the page that is shown. The list may be changed, until it is read again. */
  rows: Ref<T[]>
  page: Readonly<Ref<number>>
  pages: Readonly<Ref<number>>
  busy: Readonly<Ref<boolean>>
  failed: Readonly<Ref<boolean>>
  /** Without a page it loads the one that is shown again. */
  turn(to?: number): Promise<void>
}

/** A list that is turned over page by page; `PagedList` shows it. What stands there stays until the next page has come. */
export function usePaged<T>(ask: (page: number) => Promise<{ rows: T[]; pages: number }>): Paged<T> {
  const {
    content,
    busy: loading,
    failed,
    load,
  } = useLoaded(async (page: number) => {
    const found = await ask(page)
    // its last row may be gone
    const last = Math.max(1, Math.min(page, found.pages))
    return { page: last, ...(last < page ? await ask(last) : found) }
  })
  // also before it has begun: nobody is told that there is nothing
  const busy = computed(() => loading.value || (!content.value && !failed.value))
  const page = computed(() => content.value?.page ?? 1)
  const rows = computed({
    get: () => content.value?.rows ?? [],
    set: (rows) => void (content.value = { page: 1, pages: 1, ...content.value, rows }),
  })
  const pages = computed(() => content.value?.pages ?? 0)
  return { rows, page, pages, busy, failed, turn: (to = page.value) => load(to) }
}
