/*
 * Keeps the listeners of all scopes in one list, so an event raised through one scope reaches
 * those of another. The list is replaced, not changed in place: an `emit` under way finishes the
 * one it began with. Listeners of an ended scope are skipped, and dropped at the next `on`.
 */
import type { Scope } from '../scope'
import type { Events, EventTable } from './contract'

interface Listener {
  event: keyof EventTable
  run(...args: unknown[]): void
  ended: AbortSignal
}
let listeners: Listener[] = []

const remove = (gone: Listener) => void (listeners = listeners.filter((listener) => listener !== gone))

export const eventsFor = ({ ended }: Scope): Events => {
  const events: Events = {
    on(event, run) {
      const listener = { event, run, ended }
      listeners = [...listeners.filter((other) => !other.ended.aborted), listener]
      return () => remove(listener)
    },
    once(event, run) {
      const stop = events.on(event, (...args) => {
        // Removed first, so a `run` that raises the same event isn't called again.
        stop()
        run(...args)
      })
      return stop
    },
    emit(event, ...args) {
      for (const listener of listeners) {
        if (listener.event !== event || listener.ended.aborted) continue
        try {
          listener.run(...args)
        } catch (error) {
          console.error(`event ${event}:`, error) // the others hear it all the same
        }
      }
    },
  }
  return events
}
