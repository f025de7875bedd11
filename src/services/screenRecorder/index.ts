import { base64encode, parseJSONStr } from '@/data/values'
import { device, plugins, type ScreenRecord } from '@/phone'

type Action = 'start' | 'stop'
interface ScreenRecordAnswer {
  action?: Action
  type?: string
  errorCode?: string
}
/** The camera window's place in shares of the screen, 0 to 1. */
export interface CameraFrame {
  x: number
  y: number
  w: number
  h: number
}

/** What differs between the systems. */
const BINDINGS = {
  android: {
    timeoutSec: 5,
    succeeded: ({ type }: ScreenRecordAnswer) => type === 'success',
    asksFirst: true,
    hasCameraWindow: false,
    page: (url: string, key?: string, version?: string) => base64encode(JSON.stringify({ url, key, version })),
  },
  ios: {
    timeoutSec: 10,
    succeeded: ({ errorCode }: ScreenRecordAnswer) => errorCode === '0',
    asksFirst: false,
    hasCameraWindow: true,
    page: (url: string) => url,
  },
}

/** After the plugin's word the album still needs a moment. */
const ALBUM_WAIT = 2000

let binding: (typeof BINDINGS)['android' | 'ios'] | undefined
let recorder: Promise<ScreenRecord> | undefined
let ready: Promise<void> | undefined
const waiting: { [A in Action]?: (answer: ScreenRecordAnswer) => void } = {}

/** The phone's screen recorder: one for the app's life. Calls after `init` need not wait for it. */
export const ScreenRecorder = {
  async init() {
    binding ??= device.info().system === 'iOS' ? BINDINGS.ios : BINDINGS.android
    recorder ??= plugins.create('tolvScreenRecord')
    ready ??= prepare(recorder, binding.asksFirst)
    try {
      await ready
    } catch (error) {
      recorder = ready = undefined // the next one tries again
      throw error
    }
    return 'init data authority success'
  },

  /** `delay` in ms. */
  startRecord: (delay: number | string) => perform('start', (plugin) => plugin.StartRecordScreen(String(delay))),

  async stopRecord() {
    await perform('stop', (plugin) => plugin.EndRecordScreen())
    await new Promise((resolve) => setTimeout(resolve, ALBUM_WAIT))
  },

  async showCameraWindow(frame: CameraFrame) {
    const plugin = await initialised()
    if (binding!.hasCameraWindow) await plugin.ShowVideoWithFrame(JSON.stringify(frame))
  },

  async hideCameraWindow() {
    const plugin = await initialised()
    if (binding!.hasCameraWindow) await plugin.HiddenVideo()
  },

  /** Opens the page over the camera's picture. */
  async showWebView(url: string, key?: string, version?: string) {
    await (await initialised()).showBackCameraView(binding!.page(url, key, version))
  },
}

async function prepare(creating: Promise<ScreenRecord>, asksFirst: boolean) {
  const plugin = await creating
  void plugin.setEventObserver({
    RecordScreenCallback(text) {
      const answer = parseJSONStr<ScreenRecordAnswer | null>(text)
      if (answer?.action) waiting[answer.action]?.(answer)
    },
  })
  if (asksFirst) await plugin.GetRecordScreenPermission()
}

function initialised(): Promise<ScreenRecord> {
  return recorder ?? Promise.reject(new Error('the screen recorder is not initialised'))
}

/** Settles with the plugin's answer, or rejects when none comes in time. Refusals carry no value. */
async function perform(action: Action, send: (plugin: ScreenRecord) => Promise<void>) {
  const plugin = await initialised()
  const { succeeded, timeoutSec } = binding!
  await new Promise<void>((resolve, reject) => {
    waiting[action] = (answer) => {
      delete waiting[action]
      if (succeeded(answer)) resolve()
      else reject()
    }
    setTimeout(() => reject(), timeoutSec * 1000)
    void send(plugin)
  })
}
