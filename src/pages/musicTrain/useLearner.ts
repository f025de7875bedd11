import { watch } from 'vue'
import { MINUTE } from '@/data/durations'
import { events, onShow, onUnload, type Webview } from '@/phone'
import { findYueliUserAgain } from '@/services/account'
import { useAppStore } from '@/store'

/** Tells the theory app who is learning: for the view that starts with the page, and whenever the page comes back. */
export function useLearner() {
  let theory: Webview | undefined
  let isFirstShow = true
  let again: ReturnType<typeof setTimeout>

  function handUserOver() {
    const { unionId, objectId } = useAppStore().yueliUserInfo
    theory?.call('window.jsfunction', `user@${unionId || objectId}`)
  }

  // on a slow line the account comes late, and until then papers wait
  watch(() => useAppStore().yueliUserInfo, handUserOver)
  void findYueliUserAgain()
  const trying = setInterval(findYueliUserAgain, MINUTE)
  const stopListening = events.once('yueli-user-success', handUserOver)
  onShow(() => {
    if (isFirstShow) events.emit('init-yueli-user')
    isFirstShow = false
    handUserOver()
  })
  onUnload(() => {
    stopListening()
    clearTimeout(again)
    clearInterval(trying)
  })

  return function onPageStart(view: Webview) {
    theory = view
    handUserOver()
    // the account may have been on its way
    again = setTimeout(handUserOver, 1000)
  }
}
