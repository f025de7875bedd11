import { bench } from '../bench'
import { askWorker, type Ask } from '../tasks'
import type { Database, Statement } from './contract'
import type { Engine } from './engine'

// pages hand over reactive objects, which can't be posted
const plain = ({ sql, values }: Statement): Statement => ({ sql, values: values && [...values] })

export const databaseOver = (ask: Ask<Engine>): Database => ({
  isOpen: ({ name, path }) => ask('isOpen', { name, path }),
  open: ({ name, path }) => ask('open', { name, path }),
  close: (name) => ask('close', name),
  execute: (name, ...statements) => ask('execute', name, ...statements.map(plain)),
  select: <Row>(name: string, statement: Statement) => ask('select', name, plain(statement)) as Promise<Row[]>,
})

let ask: Ask<Engine>

/** Doesn't wait for SQLite to load: calls do, so the first page appears meanwhile. */
export async function openDatabase(): Promise<Database> {
  const name = ['sqlite', bench.phone && encodeURIComponent(bench.phone)].filter(Boolean).join('-')
  ask = askWorker(new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name }))
  return databaseOver(ask)
}

/** The open databases as ordinary files: they lie outside the tree of files. */
export const exportDatabases = () => ask('exportFiles')
