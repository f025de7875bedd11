import type { Album, MusicScore } from '@/data/backend'
import { storage } from '@/phone'
import { executeSql, selectSql } from './database'
import { insertRow, type AlbumRow, type MusicRow } from './rows'
import { _selectSpecialInfo, updateSpecialInfo } from './specialInfo'

/** In ms, but whole seconds. */
const now = () => Math.floor(Date.now() / 1000) * 1000

/** A score of the server, or what an album's list of scores says of one. */
export type ScoreRecord = Pick<MusicScore, 'musicScoreId'> & Partial<MusicScore> & { updatedAt?: string }

/** Lists a downloaded score; rejects when it is listed already. */
export function insertNewMusic(score: ScoreRecord) {
  const { gategoryTag, updatedAt } = score
  return insertRow('MUSICLIST', {
    ...score,
    gategoryTag: JSON.stringify({ gategoryTag, updatedAt }),
    createDate: now(),
  })
}

/** Puts a listed score first. Its version becomes `gategoryTag` as it is: the JSON text of `{ gategoryTag, updatedAt }`. */
export const updateMusic = ({ musicScoreId, gategoryTag }: Pick<ScoreRecord, 'musicScoreId' | 'gategoryTag'>) =>
  executeSql('UPDATE MUSICLIST SET createDate = ?, gategoryTag = ? WHERE musicScoreId = ?', [
    now(),
    gategoryTag,
    musicScoreId,
  ])

export const selectMusicWithMusicId = (musicScoreId: string) =>
  selectSql<MusicRow>('SELECT * FROM MUSICLIST WHERE musicScoreId = ?', [musicScoreId])

export const selectAllMusicList = () => selectSql<MusicRow>('SELECT * FROM MUSICLIST ORDER BY createDate DESC')

/** The scores of the chosen instrument, or all when none is chosen. */
export function selectAllMusicListByMusicInstrumentEn() {
  const instrument = storage.get('trainIndex')?.instrumentName
  if (!instrument) return selectAllMusicList()
  return selectSql<MusicRow>('SELECT * FROM MUSICLIST WHERE musicInstrumentEn = ? ORDER BY createDate DESC', [
    instrument,
  ])
}

/** In the order in which they came. */
export const selectMusicOfAlbum = (albumId: string) =>
  selectSql<MusicRow>('SELECT * FROM MUSICLIST WHERE albumId = ? ORDER BY rowid', [albumId])

export const deleteMusic = ({ musicScoreId }: Pick<ScoreRecord, 'musicScoreId'>) =>
  executeSql('DELETE FROM MUSICLIST WHERE musicScoreId = ?', [musicScoreId])

/** Lists a downloaded album; rejects when it is listed already. */
export const insertNewAlbum = (album: Album) => insertRow('ALBUMLIST', { ...album, createDate: now() })

/** An album with chapters, whole: the list has no column for them. */
export const keepChapters = (album: Album) => updateSpecialInfo(`chapters ${album.albumId}`, JSON.stringify(album))
/** Nothing for an album without. */
export async function selectChapters(albumId: string): Promise<Album | undefined> {
  const text = await _selectSpecialInfo(`chapters ${albumId}`)
  return text ? JSON.parse(text) : undefined
}

export const selectAlbumWithAlbumId = (albumId: string) =>
  selectSql<AlbumRow>('SELECT * FROM ALBUMLIST WHERE albumId = ?', [albumId])

export const selectAllAlbumList = () => selectSql<AlbumRow>('SELECT * FROM ALBUMLIST ORDER BY createDate DESC')
