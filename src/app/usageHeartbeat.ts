import { signedInId } from '@/services/currentUser'
import { backendDate, update } from '@/services/request'

const RETRY = 10_000
const BEAT = 120_000
/** A shorter look at another app does not count as leaving. */
const AWAY = 60_000

type Timer = ReturnType<typeof setTimeout>

/** While the app is in front, the backend hears every two minutes that its user is there. */
export function usageHeartbeat() {
  let onTop = false
  let leaving: Timer | undefined
  /** The next attempt while nobody is signed in, then the beat: never more than one of them. */
  let next: Timer | undefined

  async function musicCampMarkUserUsingApp() {
    clearTimeout(next)
    if (!signedInId()) {
      next = setTimeout(musicCampMarkUserUsingApp, RETRY)
      return
    }
    await mark()
    clearTimeout(next) // another start may have overtaken this one
    next = setInterval(() => onTop && mark(), BEAT)
  }

  return {
    shown() {
      if (leaving) {
        clearTimeout(leaving)
        leaving = undefined
      } else if (!onTop) {
        onTop = true
        void musicCampMarkUserUsingApp()
      }
    },
    hidden() {
      leaving = setTimeout(() => {
        leaving = undefined
        onTop = false
      }, AWAY)
    },
  }
}

/** A failed write is made good by the next. */
async function mark() {
  const id = signedInId()
  if (id) await update('appUserInfo', id, { lastUseAppDateTime: backendDate(new Date()) }).catch(() => {})
}
