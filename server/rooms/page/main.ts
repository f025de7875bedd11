import { createApp } from 'vue'
import './page.css'
import Room from './Room.vue'
import type { Task } from './task'

// The app shows this page in a frame. It says 'ready', gets one task, and answers how the visit ended.
const app = window.parent
const tablet = matchMedia('(min-width: 700px) and (min-height: 700px)')
const measure = () => (document.documentElement.dataset.device = tablet.matches ? 'iPad' : '')
tablet.addEventListener('change', measure)
measure()

function begin({ source, origin, data }: MessageEvent<Task>) {
  if (source !== app || data.task !== 'room') return
  removeEventListener('message', begin)
  const room = createApp(Room, {
    task: data,
    onInside: () => app.postMessage({ ok: true, index: '0' }, origin),
    onEnd(index: string) {
      room.unmount()
      app.postMessage({ ok: true, index }, origin)
    },
  })
  room.mount('#room')
}
if (location.pathname.startsWith('/onlineEditImage')) {
  void import('../editImage/EditImage.vue').then((page) => createApp(page.default).mount('#room'))
} else {
  addEventListener('message', begin)
  app.postMessage('ready', '*')
}
