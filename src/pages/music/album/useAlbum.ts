import { ref } from 'vue'
import { isAlbumKept, keepAlbum, keepScores } from '@/components/library/keepAlbum'
import { nothingFound } from '@/components/library/catalogue'
import type { Album, MusicScore } from '@/data/backend'
import { selectAlbumWithAlbumId, selectMusicOfAlbum } from '@/practice'
import { getAlbumById, getMusicListByAlbumId } from '@/services/catalogue'
import { useLoaded } from '@/ui'

interface Listed {
  album?: Album
  scores: MusicScore[]
}

async function fromServer(albumId: string): Promise<Listed> {
  const [album, scores] = await Promise.all([
    getAlbumById(albumId).catch(nothingFound),
    getMusicListByAlbumId(albumId).catch(nothingFound),
  ])
  return { album, scores: scores ?? [] }
}

/** What this phone has of it, which needs no line. */
async function fromPhone(albumId: string): Promise<Listed | undefined> {
  const [[album], scores] = await Promise.all([selectAlbumWithAlbumId(albumId), selectMusicOfAlbum(albumId)])
  return album && scores.length ? { album: { instrumentNameEn: '', ...album }, scores } : undefined
}

/** An album whose scores are listed by themselves. */
export function useAlbum(albumId: string) {
  const { content, busy, failed, load } = useLoaded<Listed, []>(async () => {
    canKeep.value = !(await isAlbumKept(albumId))
    // a line that hangs keeps nobody waiting for it
    content.value ??= await fromPhone(albumId)
    return fromServer(albumId)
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
