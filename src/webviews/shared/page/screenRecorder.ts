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

  /** `delay` is the time until the first note, in ms. An iPhone writes title and message into the film. */
  startRecord(delay: number) {
    if (device.info().system !== 'iOS') return this.filming.start(String(delay), 'true')
    return this.filming.start(JSON.stringify({ title: '跟我练唱谱', delayStr: delay, message: `${APP_NAME}APP` }))
  }

  stopRecord() {
    return this.filming.stop()
  }
}
