import { waiting } from '@/backend/handedIn'
import { events, storage } from '@/phone'
import { selectNotUploadData } from '@/practice'
import { getCrntUserId, signedInId } from '../currentUser'
import { pushAffair } from '../jobQueue'
import { uploadHistoryData } from '../webviews'
import { syncCreateSummaryToday, syncLocalDataToBmob, syncLocalSummaryToBmob } from '.'

/** How many runs and theory papers of the signed-in user are on this phone alone. */
export async function countWaiting(): Promise<number> {
  const id = getCrntUserId()
  const runs = [...(await selectNotUploadData()), ...(storage.get('PRACTICE_DETAIL_CACHE') ?? [])]
  return runs.filter(({ userId }) => userId === id).length + waiting().filter(({ writer }) => writer === id).length
}

/** Sends what waits on this phone, and the user's days. Rejects with the first run that is refused. */
export async function sendPractice() {
  const userId = signedInId()
  if (!userId) return
  await uploadHistoryData()
  await syncCreateSummaryToday(userId).catch(() => {})
  // teachers go by the days, whatever is wrong with one run
  await syncLocalDataToBmob().finally(() => syncLocalSummaryToBmob(userId))
}

/** The same behind the jobs queued before. */
export const queueRunUpload = () => pushAffair(sendPractice)

const EVERY = 600_000

let timer: ReturnType<typeof setInterval> | undefined

/** From now on, as long as the app runs. Not every line tells that it is back. */
export function keepUploading() {
  if (timer) return
  timer = setInterval(queueRunUpload, EVERY)
  events.on('online', queueRunUpload)
}
