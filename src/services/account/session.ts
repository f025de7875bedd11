import { send } from '@/backend/send'
import { initBackAffairQueueSystem } from '../jobQueue'
import { keepInStep } from '../sync/inStep'

/** Where the app goes on after a sign-in. */
export const HOME_PATH = '/pages/find/find'

/** Starts a session: what was practised on this phone and on others comes together, now and from time to time. */
export async function loginSuccessOnceProc() {
  initBackAffairQueueSystem()
  keepInStep()
}

/**
 * Ends the login on the server as well, if there is a line. Call it before the phone forgets the login: what proves it goes
 * along.
 */
export const endSession = () => send('logout', 'POST').catch(() => {})
