import { plugins, type ScreenRecord } from '@/phone'

type Action = 'start' | 'stop'
interface Answer {
  action: Action
  /** "0" when it went well. */
  errorCode: string
}

/** The album needs a moment to show a new film. */
const ALBUM_WAIT = 2000

/** Films the screen while somebody plays, into the phone's album. */
export class ScreenRecorder {
  private plugin?: Promise<ScreenRecord>
  private waiting: { [A in Action]?: (answer: Answer) => void } = {}

  /** Asks the user to agree, the first time. */
  async init() {
    await (this.plugin ??= this.create())
    return 'init data authority success'
  }

  /** `delay` is the time until the first note, in ms. */
  startRecord(delay: number) {
    return this.perform('start', (plugin) => plugin.StartRecordScreen(String(delay), 'true'))
  }

  async stopRecord() {
    await this.perform('stop', (plugin) => plugin.EndRecordScreen())
    await new Promise((resolve) => setTimeout(resolve, ALBUM_WAIT))
  }

  private async create() {
    const plugin = await plugins.create('tolvScreenRecord')
    await plugin.setEventObserver({
      RecordScreenCallback: (text) => {
        const answer = JSON.parse(text) as Answer
        this.waiting[answer.action]?.(answer)
      },
    })
    await plugin.GetRecordScreenPermission()
    return plugin
  }

  private async perform(action: Action, send: (plugin: ScreenRecord) => Promise<void>) {
    const plugin = await this.plugin
    if (!plugin) throw new Error('the screen recorder is not initialised')
    const answer = new Promise<Answer>((resolve) => (this.waiting[action] = resolve))
    await send(plugin)
    if ((await answer).errorCode !== '0') throw new Error(`the screen recorder could not ${action}`)
  }
}
