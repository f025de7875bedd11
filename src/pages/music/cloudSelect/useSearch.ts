import { ref, shallowRef, type Ref } from 'vue'
import type { Row } from '@/data/rows'
import { dialogs, onUnload } from '@/phone'
import { searchAlbumFromBmob, searchMusicFromBmob } from '@/services/catalogue'

/** Nothing until the answer is there. */
type Found<T> = T[] | 'failed' | undefined

/** Looks for a text among scores and albums at once. */
export function useSearch() {
  const isSearching = ref(false)
  const scores = shallowRef<Found<Row<'musicScore'>>>()
  const albums = shallowRef<Found<Row<'album'>>>()
  let searches = 0

  function search(text: string) {
    isSearching.value = true
    dialogs.showLoading('搜索中..', { mask: true })
    const mine = ++searches
    void fill(scores, searchMusicFromBmob(text))
    void fill(albums, searchAlbumFromBmob(text))

    async function fill<T>(found: Ref<Found<T>>, answer: Promise<{ results: T[] }>) {
      found.value = undefined
      const rows = await answer.then(
        ({ results }) => results,
        () => 'failed' as const,
      )
      if (mine !== searches) return
      dialogs.hideLoading()
      found.value = rows
    }
  }

  onUnload(() => void searches++)
  return { isSearching, scores, albums, search }
}
