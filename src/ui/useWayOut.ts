import { dialogs, onUnload, pages } from '@/phone'

/** For a page that has nothing to show: says why, and closes it unless the user is faster. */
export function useWayOut() {
  let timer: ReturnType<typeof setTimeout>
  onUnload(() => clearTimeout(timer))
  return (reason: string) => {
    dialogs.toast(reason, { ms: 2000 })
    timer = setTimeout(() => void pages.back(), 1500)
  }
}
