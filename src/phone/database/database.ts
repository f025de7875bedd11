import { PATIENCE } from '../arriving'
import { ownName } from '../bench'
import { askWorker, type Ask } from '../tasks'
import type { Database, Statement } from './contract'
import type { Engine } from './engine'

// pages hand over reactive objects, which can't be posted
const plain = ({ sql, values }: Statement): Statement => ({ sql, values: values && [...values] })

export const databaseOver = (ask: Ask<Engine>, wasUsed: Database['wasUsed']): Database => ({
  wasUsed,
  isOpen: ({ name, path }) => ask('isOpen', { name, path }),
  open: ({ name, path }) => ask('open', { name, path }),
  close: (name) => ask('close', name),
  execute: (name, ...statements) => ask('execute', name, ...statements.map(plain)),
  select: <Row>(name: string, statement: Statement) => ask('select', name, plain(statement)) as Promise<Row[]>,
})

let ask: Ask<Engine>

/** SQLite is half of what a first start would load: there it comes with the first call. Later ones need it soon. */
export async function openDatabase(): Promise<Database> {
  const name = ownName('sqlite')
  let started: Ask<Engine> | undefined
  const start = () =>
    askWorker<Engine>(new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name }), {
      within: 3 * PATIENCE,
      // the next call asks for it again
      onMissing: () => (started = undefined),
    })
  ask = (task, ...args) => (started ??= start())(task, ...args)
  const all = await navigator.storage.getDirectory()
  // SQLite makes its folder when it loads
  const wasUsed = all.getDirectoryHandle(`.${name}`).then(Boolean, () => false)
  void wasUsed.then((used) => used && (started ??= start()))
  return databaseOver(ask, () => wasUsed)
}

/** The open databases as ordinary files: they lie outside the tree of files. */
export const exportDatabases = () => ask('exportFiles')
