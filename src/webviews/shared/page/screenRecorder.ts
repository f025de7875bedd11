import { APP_NAME } from '@/data/config'
import { Filming } from '@/phone/plugins/filming'

/** Films the screen while somebody plays. */
export class ScreenRecorder {
  private filming = new Filming({ asksFirst: true, succeeded: ({ errorCode }) => errorCode === '0' })

  /** Asks the user to agree, the first time. */
  init() {
    return this.filming.init()
  }

  /** `delay` is the time until the first note, in ms. The film is named after its title and the day. */
  startRecord(delay: number, title: string) {
    return this.filming.start(JSON.stringify({ title, delayStr: delay, message: `${APP_NAME}APP` }))
  }

  stopRecord() {
    return this.filming.stop()
  }
}
