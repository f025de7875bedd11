import { computed } from 'vue'
import { useLoaded } from './useLoaded'

/** A list that is turned over page by page. What stands there stays until the next page has come. */
export function usePaged<T>(ask: (page: number) => Promise<{ rows: T[]; pages: number }>) {
  const { content, busy, failed, load } = useLoaded(async (page: number) => ({ page, ...(await ask(page)) }))
  const page = computed(() => content.value?.page ?? 1)
  const rows = computed(() => content.value?.rows ?? [])
  const pages = computed(() => content.value?.pages ?? 0)
  /** Without a page it loads the one that is shown again. */
  const turn = (to = page.value) => load(to)
  return { rows, page, pages, busy, failed, turn }
}
