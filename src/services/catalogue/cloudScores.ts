import type { Row } from '@/data/rows'
import { errorJSON } from '@/data/values'
import { storage } from '@/phone'
import { answer, containing, get, httpAjax, type Where } from '../request'

type Table = 'musicScore' | 'album'
interface Answer<T extends Table> {
  results: Row<T>[]
}

async function ask<T extends Table>(table: T, where: Where<T>, failure: string, limit?: number) {
  try {
    return await httpAjax<Answer<T> | undefined>(`classes/${table}`, 'GET', { where, limit })
  } catch (error) {
    console.error(failure, errorJSON(error))
    throw error
  }
}

/** For the lists: a missing answer rejects with an empty one. */
async function askForList<T extends Table>(table: T, where: Where<T>, name = '') {
  const answer = await ask(table, where, `${name}:查询异常失败`)
  if (answer) return answer
  console.error(`${name}:查询失败`)
  throw []
}

const currentInstrument = () => storage.get('trainIndex')?.instrumentName ?? ''

/** Always resolves; `failed` tells a request without an answer from a score that the server doesn't have. */
export async function getMusicScoreByMusicScoreId(
  musicScoreId: string,
): Promise<Answer<'musicScore'> & { failed?: true }> {
  const answer = await ask('musicScore', { musicScoreId }, ':查询异常失败').catch(() => undefined)
  return answer ?? { results: [], failed: true }
}

/** Rejects when the album has no scores. */
export async function getMusicListByAlbumId(albumId: string) {
  const answer = await ask('musicScore', { albumId }, 'allmusicScore查询异常失败', 500)
  if (answer?.results?.length) return answer.results
  console.error('allmusicScoreList查询失败')
  throw undefined
}

/** Rejects when there is none. */
export async function getAlbumById(albumId: string) {
  const answer = await ask('album', { albumId }, 'allAlbumFromBmob查询异常失败')
  const album = answer?.results?.[0]
  if (album) return album
  console.error('allAlbumFromBmob查询失败')
  throw undefined
}

/** The albums of the instrument that was chosen last; the searches look among the same. */
export const allAlbumFromBmob = () => askForList('album', { instrumentNameEn: currentInstrument() }, 'allAlbumFromBmob')

export const searchAlbumFromBmob = (text: string) =>
  askForList('album', { albumName: containing(text.trim()), instrumentNameEn: { $regex: currentInstrument() } })

export const searchMusicFromBmob = (text: string) =>
  askForList('musicScore', {
    musicScoreName: containing(text.trim()),
    musicInstrumentEn: { $regex: currentInstrument() },
  })

export const getVideoClass = (id: string) => answer(() => get('findPageData', id))
