import { dialogs, storage, type PageParams } from '@/phone'
import { useAppStore } from '@/store'
import { openAlbum } from '@/components/library/albums'

interface Openers {
  syllabus(piece: PageParams): unknown
  library(piece: PageParams): unknown
}

/** Asks once after every start of the app whether to go on with the piece practised last. */
export async function offerLastPiece(open: Openers) {
  const app = useAppStore()
  if (!app.firstShowTrainEialog) return
  app.setFirstShowTrainEialog(false)

  const last = storage.get('lastTrainMusic')
  if (!last?.musicScoreId) return
  const content = `上次练习曲目为《${last.musicScoreName}》是否继续练习？`
  if ((await dialogs.modal({ title: '提示', content })) !== 'confirm') return

  if (!last.musicScorePath) return open.syllabus(last)
  if (!last.albumId) return open.library(last)
  // tells the album's page to open the piece
  app.setFirstShowTrainEialog(true)
  await openAlbum({ albumId: last.albumId })
}
