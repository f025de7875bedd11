import { PATIENCE } from '../arriving'
import { backKeyOf } from '../backKey'
import { phoneError, type PhoneError } from '../error'
import { addLayer, removeLayer, screenElement } from '../layers'
import { coverWhileLate } from '../webviews/late'
import type { OutsideAnswer, OutsideTask } from './contract'

/**
 * Opens the page of another program over everything and gives it its task. `left` hears why the page went without being
 * closed from here: by the back key, or because it did not load.
 */
export function openOutside(
  address: string,
  task: OutsideTask,
  ended: AbortSignal,
  { answered, left }: { answered: (answer: OutsideAnswer) => void; left: (why: PhoneError) => void },
): { close(): void } {
  const { origin, href } = new URL(address, location.href)
  const layer = addLayer({ dialog: true, onBack: () => giveBack() || leave(phoneError('cancelled')) })
  const listening = new AbortController()
  const late = setTimeout(() => leave(phoneError('failed', `nothing at ${href}`)), PATIENCE)

  const frame = document.createElement('iframe')
  frame.id = 'outside'
  frame.title = '网页'
  frame.src = href
  frame.allow = 'microphone; camera; autoplay; fullscreen'
  // most browsers tell only the outermost page what notch and home bar cover
  frame.style.cssText = `position: fixed; inset: 0; width: 100%; height: 100%; box-sizing: border-box; border: 0;
    padding: var(--status-bar) var(--inset-right) var(--inset-bottom) var(--inset-left); background: var(--ground); z-index: ${layer.z}`

  const giveBack = backKeyOf(frame, listening.signal)
  const uncover = coverWhileLate(frame, () => true)

  function arrive() {
    clearTimeout(late)
    uncover()
  }
  function close() {
    arrive()
    listening.abort()
    frame.remove()
    removeLayer(layer)
  }
  function leave(why: PhoneError) {
    close()
    left(why)
  }

  window.addEventListener(
    'message',
    ({ source, origin: from, data }: MessageEvent<'ready' | 'login?' | { wantsBack: boolean } | OutsideAnswer>) => {
      if (source !== frame.contentWindow || from !== origin || data === 'login?' || 'wantsBack' in Object(data)) return
      if (data !== 'ready') return answered(data as OutsideAnswer)
      arrive()
      frame.contentWindow!.postMessage(task, origin)
    },
    { signal: listening.signal },
  )
  ended.addEventListener('abort', close, { signal: listening.signal })
  screenElement().append(frame)
  return { close }
}
