import { errorJSON, parseJSONStr } from '@/data/values'
import { dialogs } from '@/phone'
import { getMusicScoreByMusicScoreId } from '@/services/catalogue'
import { renewScore } from '@/services/files'
import { updateMusic, type MusicRow } from '@/practice'

const LIMIT = 100_000

type Score = Pick<MusicRow, 'musicScoreId' | 'gategoryTag'>

let isRunning = false

/**
 * Fetches anew what the server has newer of the scores on this phone. `unknown` is taken for the time of a score that
 * was stored without one.
 */
export async function updateScores(scores: Score[], unknown = '2010-01-17 20:01:18') {
  if (isRunning) return
  isRunning = true
  dialogs.showLoading('更新中..')
  const limit = setTimeout(() => {
    dialogs.hideLoading()
    dialogs.toast('更新超时')
  }, LIMIT)
  let complete = true
  for (const score of scores) {
    const isNew = await updateScore(score, unknown).catch((error) => {
      console.error('update score: ', errorJSON(error))
      return false
    })
    complete &&= isNew
  }
  clearTimeout(limit)
  isRunning = false
  dialogs.hideLoading()
  dialogs.toast(complete ? '更新完成' : '网络错误请重试')
}

/** Answers whether the phone now has what the server has. */
async function updateScore({ musicScoreId, gategoryTag }: Score, unknown: string): Promise<boolean> {
  const { results, failed } = await getMusicScoreByMusicScoreId(musicScoreId)
  const [published] = results
  if (!published) return !failed
  // earlier versions wrote the server's own tag over the time
  const stored = parseJSONStr<{ updatedAt?: string } | null>(gategoryTag)?.updatedAt ?? unknown
  const { updatedAt } = published
  if (updatedAt <= stored) return true
  if (!(await renewScore(musicScoreId))) return false
  await updateMusic({ musicScoreId, gategoryTag: JSON.stringify({ updatedAt, gategoryTag: '' }) })
  return true
}
