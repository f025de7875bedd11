/*
 * Brings pieces from the syllabus, the library and the last session to the score page through one
 * shared set of options. Syllabus pieces first pass the question about the microphone; library
 * scores open directly.
 */
import type { ScaleListItem } from '@/data/catalogue'
import type { PageParams } from '@/phone'
import {
  isProjecting,
  isScoreReady,
  libraryPiece,
  openPiece,
  syllabusPiece,
  type Demo,
  type LibraryScore,
  type Opening,
} from '@/services/openPiece'
import { agreesToListen } from '@/services/permissions'

/** Opens pieces on the score page; `reload` runs when the user comes back from it. */
export function useOpening(reload: () => unknown) {
  // Without `makeReady` the piece is opened with no check of its score from here.
  const open = (piece: PageParams, makeReady?: Opening['makeReady']) =>
    openPiece(piece, {
      makeReady,
      remember: true,
      projection: isProjecting(),
      turnsTablet: true,
      onClose: reload,
    })

  async function startPiece(id: string, demo: Demo) {
    // Declining ends it here: nothing is opened, and `reload` isn't handed over.
    if (!(await agreesToListen('是使用AI陪练时需要使用麦克风进行录音'))) return
    await open(syllabusPiece(id, demo), () => isScoreReady(id))
  }

  return {
    openSyllabusPiece: (piece: ScaleListItem) => startPiece(piece.id, piece),
    openLibraryScore: (score: LibraryScore) => open(libraryPiece(score), () => isScoreReady(score.musicScoreId)),
    /** As the last start of the app left them. */
    resume: {
      syllabus: (last: PageParams) => startPiece(last.musicScoreId, last),
      // The stored piece names its instrument `musicInstrument`, while `libraryPiece` is given it
      // as `musicInstrumentEn`.
      library: (last: PageParams) => open(libraryPiece({ ...last, musicInstrumentEn: last.musicInstrument })),
    },
  }
}
