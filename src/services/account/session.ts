import { send } from '@/backend/send'
import { getCrntUserId } from '../currentUser'
import { initBackAffairQueueSystem, pushAffair } from '../jobQueue'
import {
  syncBmobDataToLocal,
  syncBmobSummaryToLocal,
  syncLocalDataToBmob,
  syncLocalSummaryToBmob,
  uploadHistoryData,
} from '../sync'
import { keepUploading } from '../sync/waiting'

/** Where the app goes on after a sign-in. */
export const HOME_PATH = '/pages/find/find'

/**
 * Starts a session: in the background, what was practised on this phone and on others comes together. Day summaries are
 * those of the user of this moment, whoever has signed in when the job's turn comes.
 */
export async function loginSuccessOnceProc() {
  const userId = getCrntUserId()
  initBackAffairQueueSystem()
  keepUploading()
  pushAffair(async () => {
    // first, since it needs no line and the lists show it
    await uploadHistoryData()
    await syncBmobDataToLocal()
    await syncLocalDataToBmob()
    await syncBmobSummaryToLocal(userId)
    await syncLocalSummaryToBmob(userId)
  })
}

/**
 * Ends the login on the server as well, if there is a line. Call it before the phone forgets the login: what proves it goes
 * along.
 */
export const endSession = () => send('logout', 'POST').catch(() => {})
