type Context = Pick<AudioContext, 'currentTime' | 'state' | 'resume'>

const RESUME_TIMEOUT = 1000 // ms
const MEASURE = 500 // ms
const LOOK_EVERY = 3 // ms
/** Seconds by which the clocks may differ before they are compared anew: after a phone call, or when the time was set. */
const STRAYED = 0.1

export const wallClock = () => Date.now() / 1000

/**
 * The audio clock, read by way of the wall clock: the audio clock itself moves in steps of several milliseconds, too
 * coarse to place sounds by. While the audio stands still, so does this clock.
 */
export class AudioClock {
  /** From the wall clock to the audio clock. */
  private offset = NaN

  constructor(private context: Context) {}

  get now(): number {
    const { currentTime, state } = this.context
    if (state !== 'running') return currentTime
    const time = wallClock() + this.offset
    // it is never behind what the audio clock shows
    if (currentTime <= time && time < currentTime + STRAYED) return time
    this.offset = currentTime - wallClock()
    return currentTime
  }

  async start() {
    if (this.context.state !== 'running') await this.context.resume()
  }

  async measure(): Promise<{ code: '0000' | '0001'; info: string }> {
    const timeout = new Promise<string>((resolve) => setTimeout(resolve, RESUME_TIMEOUT, 'ac resume timeout'))
    const failure = await Promise.race([this.start().catch(String), timeout])
    if (failure) return { code: '0001', info: failure }
    const offset = await this.compare()
    if (offset === -Infinity) return { code: '0001', info: 'ac stands still' }
    this.offset = offset
    return { code: '0000', info: 'get offset success' }
  }

  /** Of all steps that are seen, the one seen soonest after it was made is nearest to the truth. */
  private compare(): Promise<number> {
    let last = this.context.currentTime
    let best = -Infinity
    return new Promise((resolve) => {
      const timer = setInterval(() => {
        const { currentTime } = this.context
        if (currentTime !== last) best = Math.max(best, currentTime - wallClock())
        last = currentTime
      }, LOOK_EVERY)
      setTimeout(() => {
        clearInterval(timer)
        resolve(best)
      }, MEASURE)
    })
  }
}
