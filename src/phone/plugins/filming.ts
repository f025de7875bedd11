import { pause } from '@/data/pause'
import { parseJSONStr } from '@/data/values'
import { plugins, type ScreenRecord } from '..'

type Action = 'start' | 'stop'
interface Answer {
  action?: Action
  type?: string
  errorCode?: string
}

/** What differs from one caller to the next. */
export interface FilmTerms {
  /** Whether the user agrees before the first film, or at its start. */
  asksFirst: boolean
  succeeded(answer: Answer): boolean
  /** Seconds that an answer may take. */
  timeoutSec?: number
}

/** After the plugin's word the album still needs a moment. */
const ALBUM_WAIT = 2000

/**
 * Films the screen, for services and web views alike, by asking the plugin that `screenRecord.ts` is. Its answers come by
 * callback. Refusals carry no value.
 */
export class Filming {
  private recorder?: Promise<ScreenRecord>
  private ready?: Promise<void>
  private waiting: { [A in Action]?: (answer: Answer) => void } = {}

  constructor(private terms: FilmTerms) {}

  /** Calls after it need not wait for it. */
  async init() {
    this.recorder ??= plugins.create('tolvScreenRecord')
    this.ready ??= this.prepare(this.recorder)
    try {
      await this.ready
    } catch (error) {
      this.recorder = this.ready = undefined // the next one tries again
      throw error
    }
    return 'init data authority success'
  }

  get plugin(): Promise<ScreenRecord> {
    return this.recorder ?? Promise.reject(new Error('the screen recorder is not initialised'))
  }

  start(...order: Parameters<ScreenRecord['StartRecordScreen']>) {
    return this.perform('start', (plugin) => plugin.StartRecordScreen(...order))
  }

  async stop() {
    await this.perform('stop', (plugin) => plugin.EndRecordScreen())
    await pause(ALBUM_WAIT)
  }

  private async prepare(creating: Promise<ScreenRecord>) {
    const plugin = await creating
    void plugin.setEventObserver({
      RecordScreenCallback: (text) => {
        const answer = parseJSONStr<Answer | null>(text)
        if (answer?.action) this.waiting[answer.action]?.(answer)
      },
    })
    if (this.terms.asksFirst) await plugin.GetRecordScreenPermission()
  }

  private async perform(action: Action, send: (plugin: ScreenRecord) => Promise<void>) {
    const plugin = await this.plugin
    const { succeeded, timeoutSec } = this.terms
    await new Promise<void>((resolve, reject) => {
      this.waiting[action] = (answer) => {
        delete this.waiting[action]
        if (succeeded(answer)) resolve()
        else reject()
      }
      if (timeoutSec) setTimeout(() => reject(), timeoutSec * 1000)
      void send(plugin)
    })
  }
}
