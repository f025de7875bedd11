import { waiting } from '@/backend/handedIn'
import { pause } from '@/data/pause'
import { refusalOf, REFUSED } from '@/data/result'
import { events, storage } from '@/phone'
import { selectNotUploadData } from '@/practice'
import { getCrntUserId, signedInId } from '../currentUser'
import { pushAffair } from '../jobQueue'
import { ownPractice } from './arrivals'
import { lastSeen } from './lastSeen'
import {
  syncBmobDataToLocal,
  syncBmobSummaryToLocal,
  syncCreateSummaryToday,
  syncLocalDataToBmob,
  syncLocalSummaryToBmob,
  uploadHistoryData,
} from '.'

/** On a line that hangs the database may not be here yet, and then it has nothing of today. */
const PATIENCE = 3000 // ms

/** How many runs and theory papers of the signed-in user are on this phone alone. */
export async function countWaiting(): Promise<number> {
  const id = getCrntUserId()
  const stored = await Promise.race([selectNotUploadData(), pause(PATIENCE)])
  const runs = [...(stored ?? []), ...(storage.get('PRACTICE_DETAIL_CACHE') ?? [])]
  return runs.filter(({ userId }) => userId === id).length + waiting().filter(({ writer }) => writer === id).length
}

/** Sends what waits on this phone, and the user's days. Rejects when a run couldn't be sent. */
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

/** Answers whether the days have come, too. Rejects when the runs haven't. */
async function bring(userId: string): Promise<boolean> {
  // first, since it needs no line and the lists show it
  await uploadHistoryData()
  // days are a small part of what runs are, and the calendar needs no more
  const hasDays = await syncBmobSummaryToLocal(userId)
  await syncBmobDataToLocal()
  return hasDays
}

/** A phone that has had some before goes by what it has. */
const hadSome = async (userId: string) =>
  Boolean((await lastSeen('SummaryList', userId)) && (await lastSeen('musicTrain', userId)))

/**
 * What was practised on this phone and on others comes together, in the background. Day summaries are those of the user of
 * this moment, whoever has signed in when the job's turn comes.
 */
export function queueSync() {
  const userId = signedInId()
  if (!userId) return
  if (ownPractice.value !== 'here') ownPractice.value = 'coming'
  pushAffair(async () => {
    const bringing = bring(userId)
    // whoever is refused has all that they can get: asking again would bring no more
    const hasCome = await bringing.catch((failure) => refusalOf(failure) === REFUSED)
    const isHere = hasCome || (await hadSome(userId))
    if (userId === signedInId()) ownPractice.value = isHere ? 'here' : 'missing'
    // each as far as it comes, whatever the one before has met
    await bringing.finally(syncLocalDataToBmob).finally(() => syncLocalSummaryToBmob(userId))
  })
}

const EVERY = 600_000

let timer: ReturnType<typeof setInterval> | undefined

/** From now on, as long as the app runs: the line may have been dead at the start, and not every one tells that it is back. */
export function keepInStep() {
  ownPractice.value = 'missing'
  queueSync()
  if (timer) return
  timer = setInterval(queueSync, EVERY)
  events.on('online', queueSync)
}
