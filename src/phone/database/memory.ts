import { runTask, type Ask } from '../tasks'
import { databaseOver } from './database'
import { startEngine, type Engine } from './engine'

let sqlite: ReturnType<(typeof import('@sqlite.org/sqlite-wasm'))['default']> | undefined

async function start() {
  // a test that never asks shouldn't wait for it
  sqlite ??= import('@sqlite.org/sqlite-wasm').then(({ default: startSqlite }) => startSqlite())
  const loaded = await sqlite
  return startEngine(loaded, () => new loaded.oo1.DB(':memory:'))
}

/** The same SQLite without a browser, for tests: empty at every call. */
export function memoryDatabase() {
  let engine: Promise<Engine> | undefined
  const ask = ((task, ...args) => runTask((engine ??= start()), task, args)) as Ask<Engine>
  return {
    database: databaseOver(ask, async () => !!engine),
    exportDatabases: async () => (engine ? ask('exportFiles') : []),
  }
}
