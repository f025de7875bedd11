import { dialogs, onHide, onShow } from '@/phone'
import { reloadAppUserInfo } from '@/services/account'
import { signedInId } from '@/services/currentUser'
import { signInAgain } from './session'

const NO_RIGHT = 119

/**
 * Reads the profile of the page's user anew, and answers whether that has worked. Where the server no longer knows the
 * login, people are led to the sign-in page, but only from this page: what they have begun elsewhere meanwhile comes first.
 */
export function useOwnProfile() {
  let isShown = false
  let hasEnded = false
  function leaveIfEnded() {
    if (!isShown || !hasEnded) return
    hasEnded = false
    void signInAgain()
  }
  onShow(() => {
    isShown = true
    leaveIfEnded()
  })
  onHide(() => (isShown = false))

  return async function reload() {
    if (!signedInId()) return false
    try {
      await reloadAppUserInfo()
      return true
    } catch (failure) {
      hasEnded = Object(failure).code === NO_RIGHT
      if (hasEnded) leaveIfEnded()
      else dialogs.toast('网络错误请重试')
      return false
    }
  }
}
