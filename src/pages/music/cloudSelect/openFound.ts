import { fetchFingerings } from '@/components/scores/fingerings'
import { agreesToListen, bringScore } from '@/components/scores/keepScore'
import type { MusicScore } from '@/data/backend'
import { libraryPiece, openPiece, queueRunUpload } from '@/services/openPiece'

/** Brings a score of the server to this phone and opens it. */
export const openFound = (score: MusicScore) =>
  openPiece(libraryPiece(score), {
    async makeReady() {
      await fetchFingerings([score.musicInstrumentEn])
      return (await bringScore(score, '下载中...')) && agreesToListen()
    },
    onClose: queueRunUpload,
  })
