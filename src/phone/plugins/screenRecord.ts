import type { Files } from '../files/contract'
import { saveToAlbum } from '../media/pictures'
import { permissionsFor } from '../permissions/permissions'
import type { Scope } from '../scope'
import { cameraWindow, openCameraView } from './camera'
import type { ScreenRecord } from './contract'
import { film, stopStream, type Film } from './film'

/** No start waits longer for the user's consent. */
const PATIENCE = 5000

/** Films the app's own tab into the album. Phone browsers cannot do that: there every start fails at once. */
export function screenRecord(scope: Scope, files: Files): ScreenRecord {
  let callbacks: Parameters<ScreenRecord['setEventObserver']>[0] = {}
  let consent: Promise<MediaStream> | undefined
  let running: Film | undefined
  const window = cameraWindow()

  /** One consent serves every take, until the user ends the sharing. */
  function ask() {
    const forget = () => (consent = undefined)
    consent ??= shareTab(forget)
    consent.catch(forget)
    return consent
  }

  async function start(delay: number) {
    const tab = await Promise.race([ask(), new Promise<never>((_, reject) => setTimeout(reject, PATIENCE))])
    if (running || scope.ended.aborted) throw new Error('another film is running')
    running = film(tab, microphone(scope), delay)
  }

  async function stop() {
    const { ending, finish } = running!
    running = undefined
    await saveToAlbum(files, await files.temporary(`${Date.now()}.${ending}`, await finish()))
  }

  async function answer(action: 'start' | 'stop', work: Promise<void>) {
    const [type, errorCode] = await work.then(
      () => ['success', '0'],
      () => ['fail', '1'],
    )
    plugin.tolvDataInterface = JSON.stringify({ action, type, errorCode })
    callbacks.RecordScreenCallback?.(plugin.tolvDataInterface)
  }

  scope.ended.addEventListener('abort', async () => {
    callbacks = {}
    window.hide()
    await plugin.EndRecordScreen()
    consent?.then(stopStream, () => {})
  })

  const plugin: ScreenRecord = {
    tolvDataInterface: '',
    async setEventObserver(given) {
      callbacks = given
    },
    async GetRecordScreenPermission() {
      await ask().catch(() => {}) // the first start will tell
    },
    StartRecordScreen: (order) => answer('start', start(delayOf(order))),
    EndRecordScreen: () => answer('stop', stop()),
    async ShowVideoWithFrame(frame) {
      window.show(typeof frame === 'string' ? JSON.parse(frame) : frame)
    },
    async HiddenVideo() {
      window.hide()
    },
    async showBackCameraView(page) {
      openCameraView(addressOf(page))
    },
  }
  return plugin
}

async function shareTab(onEnd: () => void) {
  // the last two are Chromium's: it then offers this very tab
  const options = { video: true, audio: true, preferCurrentTab: true, selfBrowserSurface: 'include' }
  const tab = await navigator.mediaDevices.getDisplayMedia(options)
  tab.getVideoTracks()[0]!.addEventListener('ended', onEnd)
  return tab
}

/** The pupil's own playing, where the app may listen: a take is no moment to ask. */
async function microphone(scope: Scope) {
  if (!(await permissionsFor(scope).probe('record'))) return
  const audio = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }
  return navigator.mediaDevices.getUserMedia({ audio }).catch(() => undefined)
}

/** The delay in ms alone, or a record that holds it. */
const delayOf = (order: string) => Number(Object(JSON.parse(order)).delayStr ?? order)

/** An address, or the Base64 of a record that holds it. */
function addressOf(page: string): string {
  try {
    const bytes = Uint8Array.from(atob(page), (letter) => letter.charCodeAt(0))
    return JSON.parse(new TextDecoder().decode(bytes)).url
  } catch {
    return page
  }
}
