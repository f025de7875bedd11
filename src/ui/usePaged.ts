import { computed } from 'vue'
import { useLoaded } from './useLoaded'

/** A list that is turned over page by page. What stands there stays until the next page has come. */
export function usePaged<T>(ask: (page: number) => Promise<{ rows: T[]; pages: number }>) {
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
  const rows = computed(() => content.value?.rows ?? [])
  const pages = computed(() => content.value?.pages ?? 0)
  /** Without a page it loads the one that is shown again. */
  const turn = (to = page.value) => load(to)
  return { rows, page, pages, busy, failed, turn }
}
