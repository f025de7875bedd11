import { APP_NAME } from '@/data/config'
import { device } from '@/phone'
import { Filming } from '@/phone/plugins/filming'

/** Films the screen while somebody plays, into the phone's album. */
export class ScreenRecorder {
  private filming = new Filming({ asksFirst: true, succeeded: ({ errorCode }) => errorCode === '0' })

  /** Asks the user to agree, the first time. */
  init() {
    return this.filming.init()
  }

  /**
   * `delay` is the time until the first note, in ms. The film is named after its title. An iPhone writes title and message
   * into the film, so it always gets them.
   */
  startRecord(delay: number, title?: string) {
    if (!title && device.info().system !== 'iOS') return this.filming.start(String(delay), 'true')
    const order = { title: title ?? '跟我练唱谱', delayStr: delay, message: `${APP_NAME}APP` }
    return this.filming.start(JSON.stringify(order))
  }

  stopRecord() {
    return this.filming.stop()
  }
}
