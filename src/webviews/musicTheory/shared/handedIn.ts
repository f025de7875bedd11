import { shallowRef } from 'vue'
import { keepWaiting, sendingOver, waiting, type HandedIn } from '@/backend/handedIn'
import { createOnce, find, save, update } from './requests'
import { makeRoom } from './store'

/** Nobody has to wait longer for an answer: what they have handed in is safe. */
const ENOUGH = 3000

/** What the server doesn't have yet of all that was handed in here. */
const entries = shallowRef(waiting())
export const waitingPapers = () => entries.value.filter((entry) => 'paper' in entry)
export const isWaiting = (draft?: string) => entries.value.some((entry) => entry.draft === draft)

/** Until it has arrived it stays on this device. `false`: there is no room for it. */
export function keepHandedIn(entry: HandedIn): boolean {
  const isKept = makeRoom(() => keepWaiting(entry))
  entries.value = waiting()
  return isKept
}

const send = sendingOver({ find, createOnce, save, update })
export async function sendWaiting() {
  if (waiting().length) await send()
  entries.value = waiting()
}
/** The same for whoever has just handed something in. Not a `pause`: tests let those pass at once. */
export const sendNow = () => Promise.race([sendWaiting(), new Promise((resolve) => setTimeout(resolve, ENOUGH))])
