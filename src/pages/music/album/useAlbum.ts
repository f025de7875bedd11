import { ref } from 'vue'
import { isAlbumKept, keepAlbum, keepScores } from '@/components/library/keepAlbum'
import { nothingFound } from '@/components/library/catalogue'
import { getAlbumById, getMusicListByAlbumId } from '@/services/catalogue'
import { useLoaded } from '@/ui'

/** An album whose scores are listed by themselves. */
export function useAlbum(albumId: string) {
  const { content, busy, failed, load } = useLoaded(async () => {
    const [album, scores, isKept] = await Promise.all([
      getAlbumById(albumId).catch(nothingFound),
      getMusicListByAlbumId(albumId).catch(nothingFound),
      isAlbumKept(albumId),
    ])
    canKeep.value = !isKept
    return { album, scores: scores ?? [] }
  })
  /** Whether the album can still be added to those on this phone; a failed score leaves it open for another try. */
  const canKeep = ref(false)

  async function keep() {
    const { album, scores } = content.value!
    if (!album || !scores.length) return
    canKeep.value = false
    await keepAlbum(album)
    canKeep.value = !(await keepScores(scores))
  }
  return { content, busy, failed, load, canKeep, keep }
}
