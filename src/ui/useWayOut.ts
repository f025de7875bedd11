import { dialogs, onHide, onShow, onUnload, pages } from '@/phone'

/** For a page that has nothing to show, or whose work is done: says why, and closes it unless the user is faster. */
export function useWayOut() {
  let isLeaving = false
  let delay: number
  let timer: ReturnType<typeof setTimeout>
  const leave = () => (timer = setTimeout(() => void pages.back(), delay))
  const stay = () => clearTimeout(timer)
  // `back` closes the page in front, which may be another one by then
  onShow(() => void (isLeaving && leave()))
  onHide(stay)
  onUnload(stay)

  return (reason: string, { after = 1500, icon }: { after?: number; icon?: 'success' } = {}) => {
    dialogs.toast(reason, { ms: 2000, ...(icon && { icon }) })
    isLeaving = true
    delay = after
    stay()
    leave()
  }
}
