import { dialogs } from '@/phone'
import { whyNotFetched } from '@/services/files'
import { insertNewAlbum, keepChapters, selectAlbumWithAlbumId, type ScoreRecord } from '@/practice'
import { keepScore } from './keepScore'

type Album = Parameters<typeof insertNewAlbum>[0]

export const isAlbumKept = async (albumId: string) => (await selectAlbumWithAlbumId(albumId)).length > 0

/** Lists an album on this phone, once. */
export async function keepAlbum(album: Album) {
  if (album.totalListJSON) await keepChapters(album)
  if (!(await isAlbumKept(album.albumId))) await insertNewAlbum(album)
}

/** One score after the other. Tells the user how many arrived, and answers whether all did. */
export async function keepScores(scores: ScoreRecord[]): Promise<boolean> {
  dialogs.showLoading(`乐谱下载中,共计${scores.length}个`)
  let failed = 0
  for (const score of scores) if (!(await keepScore(score))) failed++
  const why = failed ? await whyNotFetched('') : ''
  dialogs.hideLoading()
  const content = [`下载成功${scores.length - failed}首,失败${failed}首`, why].filter(Boolean).join('\n')
  void dialogs.modal({ title: '提示', content, showCancel: false })
  return !failed
}
