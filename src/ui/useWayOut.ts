import { dialogs, onHide, onShow, onUnload, pages } from '@/phone'

/** For a page that has nothing to show: says why, and closes it unless the user is faster. */
export function useWayOut() {
  let isLeaving = false
  let timer: ReturnType<typeof setTimeout>
  const leave = () => (timer = setTimeout(() => void pages.back(), 1500))
  const stay = () => clearTimeout(timer)
  // `back` closes the page in front, which may be another one by then
  onShow(() => void (isLeaving && leave()))
  onHide(stay)
  onUnload(stay)

  return (reason: string) => {
    dialogs.toast(reason, { ms: 2000 })
    isLeaving = true
    stay()
    leave()
  }
}
