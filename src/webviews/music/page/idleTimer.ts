import { commonAPI } from '@/webviews/shared/page/commonAPI'

/** Closes a page that was forgotten: it keeps the screen awake. */
export class IdleTimer {
  private timer?: ReturnType<typeof setTimeout>

  constructor(private onIdle: () => void) {}

  start() {
    this.clear()
    this.timer = setTimeout(this.onIdle, commonAPI.pauseTimeout * 60_000)
  }
  clear() {
    clearTimeout(this.timer)
  }
}
