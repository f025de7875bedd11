import { ref } from 'vue'
import { onUnload } from '@/phone'
import { searchAlbumFromBmob, searchMusicFromBmob } from '@/services/catalogue'
import { covered, useLoaded } from '@/ui'

/** Looks for a text among scores and albums at once. */
export function useSearch() {
  const isSearching = ref(false)
  const scores = useLoaded(async (text: string) => (await searchMusicFromBmob(text)).results)
  const albums = useLoaded(async (text: string) => (await searchAlbumFromBmob(text)).results)

  /** Uncovers at once: an answer after that would take away the cover of the page that is opened next. */
  const left = new Promise<void>((resolve) => onUnload(resolve))

  function search(text: string) {
    isSearching.value = true
    // they were found by another text
    scores.content.value = albums.content.value = undefined
    void covered(() => Promise.race([scores.load(text), albums.load(text), left]), '搜索中..')
  }
  return { isSearching, scores, albums, search }
}
