/*
 * Mounts one of two Vue apps, chosen by the path: the image editor, or a room that waits for its
 * task from the parent window. A room that has to move is unmounted and mounted anew with the
 * other channel, and the parent gets an index when a room reports being inside or ended.
 */
import '@/ui/look/index.css'
import { createApp } from 'vue'
import type { Elsewhere } from '@/data/rooms'
import './page.css'
import Room from './Room.vue'
import type { Task } from './task'

// The app shows this page in a frame. It says 'ready', gets one task, and answers how the visit ended.
const app = window.parent
/**
 * Both sides must reach 700px, so a phone of 850 by 390 held sideways stays ''.
 */
const tablet = matchMedia('(min-width: 700px) and (min-height: 700px)')
const measure = () => (document.documentElement.dataset.device = tablet.matches ? 'iPad' : '')
tablet.addEventListener('change', measure)
measure()

function begin({ source, origin, data }: MessageEvent<Task>) {
  if (source !== app || data.task !== 'room') return
  // A second task would otherwise mount another room on the same element.
  removeEventListener('message', begin)
  const answer = (index: string) => app.postMessage({ ok: true, index }, origin)

  function enter(task: Task, isMoved = false) {
    const room = createApp(Room, {
      task,
      isMoved,
      onInside: () => answer('0'),
      onMove({ channel, method }: Elsewhere) {
        room.unmount()
        enter({ ...task, method, params: { ...task.params, channel } }, true)
      },
      onEnd(index: string) {
        room.unmount()
        answer(index)
      },
    })
    room.mount('#app')
  }
  enter(data)
}
if (location.pathname.startsWith('/onlineEditImage')) {
  void import('./EditImage.vue').then((page) => createApp(page.default).mount('#app'))
} else {
  addEventListener('message', begin)
  app.postMessage('ready', '*')
}
