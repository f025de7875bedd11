import { dialogs, pages } from '@/phone'
import { useInFront } from './useInFront'

/** For a page that has nothing to show, or whose work is done: says why, and closes it unless the user is faster. */
export function useWayOut() {
  let isLeaving = false
  let delay: number
  let timer: ReturnType<typeof setTimeout>

  const isInFront = useInFront(leave)
  function leave() {
    clearTimeout(timer)
    if (isLeaving && isInFront()) timer = setTimeout(() => void pages.back(), delay)
  }

  return (reason: string, { after = 1500, icon }: { after?: number; icon?: 'success' } = {}) => {
    dialogs.toast(reason, { ms: 2000, ...(icon && { icon }) })
    isLeaving = true
    delay = after
    leave()
  }
}
