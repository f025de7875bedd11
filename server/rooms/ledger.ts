import type { Store } from '../backend/store'
import { isOfDisk, surely } from '../ground/later'

export type Ledger = ReturnType<typeof ledgerOver>

/**
 * What lessons leave behind, written in its order. A full disk keeps nobody out of a lesson and nobody in it: then it is
 * written once there is room.
 */
export function ledgerOver(store: Store) {
  const entries: (() => void)[] = []
  let stop = () => {}

  function writeAll() {
    for (; entries[0]; entries.shift())
      try {
        store.together(entries[0])
      } catch (error) {
        if (isOfDisk(error)) throw error
        console.error(error)
      }
  }
  return {
    add(entry: () => void) {
      if (entries.push(entry) === 1) stop = surely(writeAll)
    },
    /** Tries once more, and gives up. */
    close() {
      stop()
      surely(writeAll)()
    },
  }
}
