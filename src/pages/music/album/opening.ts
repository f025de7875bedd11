import { bringScore } from '@/components/library/keepScore'
import type { MusicScore } from '@/data/backend'
import { storage, type PageParams } from '@/phone'
import { isProjecting, libraryPiece, openPiece, type Demo, type LibraryScore, type Opening } from '@/services/openPiece'
import { useAppStore } from '@/store'

function open(score: LibraryScore, demo: Demo, makeReady?: Opening['makeReady']) {
  const piece: PageParams = {
    ...libraryPiece(score),
    albumId: storage.get('albumId') ?? undefined,
    real_person_image_list: demo.real_person_image_list ?? [],
    real_person_audio: demo.real_person_audio ?? '',
    real_person_video: demo.real_person_video ?? '',
  }
  return openPiece(piece, {
    makeReady,
    notice: '加载中',
    explains: true,
    remember: true,
    projection: isProjecting(),
    insists: true,
  })
}

export const openScore = (score: MusicScore) =>
  open(score, { ...score, real_person_image_list: score.realPersonImageList }, () => bringScore(score))

/** Goes on with the last piece, when the practice tab has opened its album for that. */
export function resumeLastPiece() {
  const app = useAppStore()
  if (!app.firstShowTrainEialog) return
  app.setFirstShowTrainEialog(false)
  const last = storage.get('lastTrainMusic')
  if (last?.musicScoreId) void open({ ...last, musicInstrumentEn: last.musicInstrument }, last)
}
