import { fetchFingerings } from '@/components/library/fingerings'
import { keepAlbum, keepScores } from '@/components/library/keepAlbum'
import { bringScore } from '@/components/library/keepScore'
import type { Album, ChapterItem, MusicScore } from '@/data/backend'
import { isProjecting, libraryPiece, openPiece } from '@/services/openPiece'

/** An entry that is a score has all that a score of the library has. */
type ScoreEntry = ChapterItem & MusicScore

export const openScore = (entry: ChapterItem) =>
  openPiece(libraryPiece(entry as ScoreEntry), {
    makeReady: () => bringScore(entry as ScoreEntry),
    notice: '加载中',
    projection: isProjecting(),
    insists: true,
  })

/** Scores that stand beside an entry are only fetched when they are opened. */
const scoresOf = ({ totalListJSON }: Album) =>
  (totalListJSON?.chapter ?? [])
    .flatMap(({ section }) => section ?? [])
    .filter((entry): entry is ScoreEntry => entry.type === 'score')

export async function downloadAlbum(album: Album) {
  const scores = scoresOf(album)
  if (!scores.length) return
  await keepScores(scores)
  await keepAlbum(album)
  await fetchFingerings(scores.map(({ musicInstrumentEn }) => musicInstrumentEn))
}
