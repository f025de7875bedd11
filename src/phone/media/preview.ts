/*
 * Shows pictures in a Vue app of its own, on a layer above the screen. Closing the preview, the
 * back key and the end of the caller's scope all lead to `remove`.
 */
import { createApp, h } from 'vue'
import type { Files } from '../files/contract'
import { addLayer, removeLayer, screenElement } from '../layers'
import Preview from './Preview.vue'
import { addressOf } from './source'

export async function preview(files: Files, ended: AbortSignal, pictures: string[], start: number) {
  // An address that fails is replaced by the original text, so `start` still points at the same
  // picture.
  const images = await Promise.all(pictures.map((picture) => addressOf(files, picture).catch(() => picture)))
  // A signal that has already aborted fires no event, so a listener added later would never remove
  // the preview.
  if (ended.aborted) return
  const host = document.createElement('div')
  const app = createApp(() => h(Preview, { images, start, onClosed: remove }))
  const layer = addLayer({ dialog: true, onBack: remove })
  host.style.cssText = `position: fixed; inset: 0; z-index: ${layer.z}`

  function remove() {
    ended.removeEventListener('abort', remove)
    removeLayer(layer)
    app.unmount()
    host.remove()
  }
  ended.addEventListener('abort', remove)
  screenElement().append(host)
  app.mount(host)
}
