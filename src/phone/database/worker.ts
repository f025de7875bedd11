import startSqlite from '@sqlite.org/sqlite-wasm'
import { pause } from '@/data/pause'
import { answerTasks } from '../tasks'
import { startEngine } from './engine'

// the other ways of keeping a database need headers that a packaged app doesn't have, and complain about it
Object.assign(self, { sqlite3ApiConfig: { disable: { vfs: { opfs: true, 'opfs-wl': true, kvvfs: true } } } })

// A write goes to a log first, which is several times faster, but it does wait for the disk: the phone may run out of
// power next. Without the exclusive lock this store has no such log.
const LOG_FIRST = 'PRAGMA locking_mode = exclusive; PRAGMA journal_mode = wal; PRAGMA synchronous = full'

/** A phone's databases lie in a folder of their own, named like the worker. */
async function openPool() {
  const sqlite = await startSqlite()
  const options = {
    name: self.name,
    // an opener that finds the pool busy would otherwise delete it
    preserveOnInitFailure: true,
    forceReinitIfPreviouslyFailed: true,
  }
  // after a reload the worker of the old document can hold the files for a moment longer
  for (let tries = 1; ; tries++) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(options)
      return startEngine(sqlite, (path) => new pool.OpfsSAHPoolDb(`/${path}`).exec(LOG_FIRST))
    } catch (error) {
      if (tries === 50) throw error
      await pause(100)
    }
  }
}

answerTasks(openPool())
