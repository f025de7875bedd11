import { fetchFingerings } from '@/components/library/fingerings'
import { bringScore } from '@/components/library/keepScore'
import type { MusicScore } from '@/data/backend'
import { libraryPiece, openPiece, queueRunUpload } from '@/services/openPiece'
import { agreesToListen } from '@/services/permissions'

/** Brings a score of the server to this phone and opens it. */
export const openFound = (score: MusicScore) =>
  openPiece(libraryPiece(score), {
    async makeReady() {
      await fetchFingerings([score.musicInstrumentEn])
      return (await bringScore(score, '下载中...')) && agreesToListen()
    },
    onClose: queueRunUpload,
  })
