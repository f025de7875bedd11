import { dialogs, onHide, onShow, onUnload, pages } from '@/phone'

/** For a page that has nothing to show, or whose work is done: says why, and closes it unless the user is faster. */
export function useWayOut() {
  let isLeaving = false
  // `back` closes the page in front, which may be another one before the reason comes, or after
  let isBehind = false
  let delay: number
  let timer: ReturnType<typeof setTimeout>

  function leave() {
    clearTimeout(timer)
    if (isLeaving && !isBehind) timer = setTimeout(() => void pages.back(), delay)
  }
  const turn = (behind: boolean) => () => {
    isBehind = behind
    leave()
  }
  onShow(turn(false))
  onHide(turn(true))
  onUnload(turn(true))

  return (reason: string, { after = 1500, icon }: { after?: number; icon?: 'success' } = {}) => {
    dialogs.toast(reason, { ms: 2000, ...(icon && { icon }) })
    isLeaving = true
    delay = after
    leave()
  }
}
