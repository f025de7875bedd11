import { createApp } from 'vue'
import { addLayer, removeLayer, screenElement } from '../layers'
import type { Scope } from '../scope'
import SettingsSheet from './SettingsSheet.vue'

let close: (() => void) | undefined

/** Tells where the browser keeps the switches of the microphone and the camera. */
export function showSettings({ ended }: Scope) {
  if (close || ended.aborted) return
  const layer = addLayer({ dialog: true, onBack: () => close?.() })
  const place = screenElement().appendChild(document.createElement('div'))
  const sheet = createApp(SettingsSheet, { z: layer.z, onClosed: () => close?.() })
  close = () => {
    close = undefined
    removeLayer(layer)
    sheet.unmount()
    place.remove()
  }
  ended.addEventListener('abort', () => close?.(), { once: true })
  sheet.mount(place)
}
