import { base64encode } from '@/data/values'
import { device } from '@/phone'
import { Filming, type FilmTerms } from '@/phone/plugins/filming'

/** The camera window's place in shares of the screen, 0 to 1. */
export interface CameraFrame {
  x: number
  y: number
  w: number
  h: number
}
interface Binding extends FilmTerms {
  hasCameraWindow: boolean
  page(url: string, key?: string, version?: string): string
}

/** What differs between the systems. */
const BINDINGS: Record<'android' | 'ios', Binding> = {
  android: {
    timeoutSec: 5,
    succeeded: ({ type }) => type === 'success',
    asksFirst: true,
    hasCameraWindow: false,
    page: (url, key, version) => base64encode(JSON.stringify({ url, key, version })),
  },
  ios: {
    timeoutSec: 10,
    succeeded: ({ errorCode }) => errorCode === '0',
    asksFirst: false,
    hasCameraWindow: true,
    page: (url) => url,
  },
}

let bound: { binding: Binding; filming: Filming } | undefined

function bind() {
  const binding = BINDINGS[device.info().system === 'iOS' ? 'ios' : 'android']
  return (bound ??= { binding, filming: new Filming(binding) })
}

/** The phone's screen recorder: one for the app's life. Calls after `init` need not wait for it. */
export const ScreenRecorder = {
  init: async () => bind().filming.init(),

  /** `delay` in ms. */
  startRecord: async (delay: number | string) => bind().filming.start(String(delay)),
  stopRecord: async () => bind().filming.stop(),

  async showCameraWindow(frame: CameraFrame) {
    const { binding, filming } = bind()
    const plugin = await filming.plugin
    if (binding.hasCameraWindow) await plugin.ShowVideoWithFrame(JSON.stringify(frame))
  },

  async hideCameraWindow() {
    const { binding, filming } = bind()
    const plugin = await filming.plugin
    if (binding.hasCameraWindow) await plugin.HiddenVideo()
  },

  /** Opens the page over the camera's picture. */
  async showWebView(url: string, key?: string, version?: string) {
    const { binding, filming } = bind()
    await (await filming.plugin).showBackCameraView(binding.page(url, key, version))
  },
}
