import { fetchFingerings } from '@/components/library/fingerings'
import { bringScore } from '@/components/library/keepScore'
import type { MusicScore } from '@/data/backend'
import { libraryPiece, openPiece } from '@/services/openPiece'

/** Brings a score of the server to this phone and opens it. */
export const openFound = (score: MusicScore) =>
  openPiece(libraryPiece(score), {
    async makeReady() {
      await fetchFingerings([score.musicInstrumentEn])
      return bringScore(score)
    },
    notice: '下载中...',
    explains: true,
  })
