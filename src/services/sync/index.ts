/**
 * Keeps the practice data on this phone in step with the server, the long-term copy that all the user's phones share.
 * Every call starts from the tables as they are, so what was cut short is taken up by the next one.
 */
import { sendingOver, waiting } from '@/backend/handedIn'
import { inTurn } from '@/data/inTurn'
import type { Row } from '@/data/rows'
import { errorJSON } from '@/data/values'
import * as practice from '@/practice'
import { findYueliUserAgain } from '../account/yueliUtil'
import { getCrntUserId } from '../currentUser'
import { createOnce, find, save, update } from '../request'
import { tellArrival } from './arrivals'
import { pullDay, pullOlderRuns, pullRuns } from './pullRuns'
import { keepSummaries, pullSummaries } from './pullSummaries'
import { uploadRuns } from './uploadRuns'
import { uploadSummaries } from './uploadSummaries'

export { seenSummaries } from './pullSummaries'
export { syncTestLocalDatabase } from './diagnosis'
export { runFromServer } from './serverRun'
export { uploadHistoryData } from '../webviews'

// Two turns, since takes go up for minutes and nobody who wants to see their runs should wait for that. A pull that meets
// a run on its way up knows it by its times.
const slow = inTurn()
const quickly = inTurn()
/** Whatever it does, pages that show practice read it again. */
const quick = <T>(run: () => Promise<T>) => quickly(run).finally(tellArrival)

/**
 * Brings the runs of the last months here that the user's other phones have sent, and the older ones in outline. Rejects
 * when the first can't be read.
 */
export const syncBmobDataToLocal = () =>
  quick(async () => {
    const userId = getCrntUserId()
    await pullRuns(userId)
    tellArrival()
    await pullOlderRuns(userId).catch((error) => console.error('older runs: ', errorJSON(error)))
  })

/** For a day that somebody opens and this phone has in outline alone, or not at all. Rejects without a line. */
export const bringDay = (day: string, studentId?: string) => pullDay(day, studentId || getCrntUserId(), !!studentId)

const sendHandedIn = sendingOver({ find, createOnce, save, update })

/**
 * Sends what waits on this phone: the theory app's papers, since that app may be closed, and the user's runs. Rejects
 * when one of them couldn't be sent.
 */
export const syncLocalDataToBmob = () =>
  slow(async () => {
    if (waiting().length) {
      // a newcomer's papers wait for it
      await findYueliUserAgain()
      await sendHandedIn()
    }
    await uploadRuns()
  })

/** Brings today's summary in step with today's runs. */
export const syncCreateSummaryToday = (userId: string) => quick(() => practice.syncCreateSummaryToday(userId))

/** Brings the day summaries here that other phones have sent. Answers whether they could be read; never rejects. */
export const syncBmobSummaryToLocal = (userId: string) => quick(() => pullSummaries(userId))

/** Keeps days that were read for several users at once, the last change last. */
export const storeSummaries = (days: Row<'SummaryList'>[]) => quick(() => keepSummaries(days))

/** Sends the day summaries that have changed here. Never rejects. */
export const syncLocalSummaryToBmob = (userId: string) => quick(() => uploadSummaries(userId))
