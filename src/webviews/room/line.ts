import { pause } from '@/data/pause'
import { type Entered, type Entry, type Heard, LONGEST_LIST, type Said } from '@/data/rooms'
import { worked } from '@/data/worked'
import { ask } from './outside'

const AGAIN_AFTER = 500
/** The server takes a longer silence for a broken line. */
const BEAT = 3000
const ALIVE_WITHIN = 800

/**
 * The way to the others' pages. Whatever breaks it, `lost` hears of it once and enters anew; what was not sent by then
 * goes out afterwards.
 */
export function lineOf(seat: string, { heard, lost }: { heard: (heard: Heard) => void; lost: () => void }) {
  let events: EventSource | undefined
  let isClosed = false
  let isSending = false
  const unsent: { to?: string; data: Said }[] = []
  const beat = setInterval(send, BEAT)

  function lose() {
    if (!events) return
    events.close()
    events = undefined
    lost()
  }

  /** What belongs together travels together, and in its order. Without anything to say it is a sign of life. */
  async function send() {
    if (!events || isSending) return
    isSending = true
    const all = unsent.slice(0, LONGEST_LIST)
    const isHeard = await worked(ask('/rooms/say', { seat, all }))
    isSending = false
    if (!isHeard) return lose()
    unsent.splice(0, all.length)
    if (unsent.length) void send()
  }

  return {
    unsent,
    /** Asks until the server answers, but at most so often. */
    async enter(entry: () => Promise<Omit<Entry, 'seat'>>, tries: number): Promise<Entered> {
      try {
        return await ask<Entered>('/rooms/enter', { ...(await entry()), seat })
      } catch (error) {
        if (tries <= 1 || isClosed) throw error
        await pause(AGAIN_AFTER)
        return this.enter(entry, tries - 1)
      }
    },
    listen() {
      if (isClosed) return
      events = new EventSource(`/rooms/events?seat=${seat}`)
      events.onmessage = ({ data }) => heard(JSON.parse(data))
      events.onerror = lose
      void send()
    },
    /** Whether the server hears this page at this moment. */
    isAlive: () => worked(ask('/rooms/say', { seat, all: [] }, ALIVE_WITHIN)),
    say(data: Said, to?: string) {
      unsent.push({ to, data })
      void send()
    },
    close() {
      isClosed = true
      clearInterval(beat)
      events?.close()
      events = undefined
    },
  }
}
