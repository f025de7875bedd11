const LOCKED = 700 // ms

/** After a button was pressed, a second tap of the same finger would land on the score. */
export class TapLock {
  isLocked = false
  private timer?: ReturnType<typeof setTimeout>

  lock() {
    this.isLocked = true
    clearTimeout(this.timer)
    this.timer = setTimeout(() => (this.isLocked = false), LOCKED)
  }
}
