import { watch } from 'vue'
import { events, onShow, onUnload, type Webview } from '@/phone'
import { useAppStore } from '@/store'
import { keepUploading } from '../music/daily/keepUploading'

/** Tells the theory app who is learning: for the view that starts with the page, and whenever the page comes back. */
export function useLearner() {
  let theory: Webview | undefined
  let isFirstShow = true
  let again: ReturnType<typeof setTimeout>

  function handUserOver() {
    const { unionId, objectId } = useAppStore().yueliUserInfo
    theory?.call('window.jsfunction', `user@${unionId || objectId}`)
  }

  // on a slow line the account comes late, and without it no paper is sent
  watch(() => useAppStore().yueliUserInfo, handUserOver)
  // papers that were handed in without a line go up later, also when the theory app is closed
  keepUploading()
  const stopListening = events.once('yueli-user-success', handUserOver)
  onShow(() => {
    if (isFirstShow) events.emit('init-yueli-user')
    isFirstShow = false
    handUserOver()
  })
  onUnload(() => {
    stopListening()
    clearTimeout(again)
  })

  return function onPageStart(view: Webview) {
    theory = view
    handUserOver()
    // the account may have been on its way
    again = setTimeout(handUserOver, 1000)
  }
}
