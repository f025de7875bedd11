import type { Database as Connection, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Statement } from './contract'

interface Place {
  name: string
  path: string
}

function prepare(connection: Connection, { sql, values }: Statement): PreparedStatement {
  const statement = connection.prepare(sql)
  // the library would leave missing values NULL and throw on surplus ones
  const bound = Array.from({ length: statement.parameterCount }, (_, k) => values?.[k] ?? '')
  return bound.length ? statement.bind(bound) : statement
}

/** Everything the phone does with SQLite. A phone and a test differ only in where `connect` keeps a path. */
export function startEngine(sqlite: Sqlite3Static, connect: (path: string) => Connection) {
  // it warns of every statement that fails, and so does the caller, who knows whether it matters
  sqlite.config.warn = () => {}
  const connections = new Map<string, Connection & { path: string }>()
  const named = (name: string) => {
    const connection = connections.get(name)
    if (!connection) throw new Error(`database is not open: ${name}`)
    return connection
  }

  return {
    isOpen: ({ name }: Place) => connections.has(name),

    open({ name, path }: Place) {
      if (!connections.has(name)) connections.set(name, Object.assign(connect(path), { path }))
    },

    close(name: string) {
      connections.get(name)?.close()
      connections.delete(name)
    },

    execute(name: string, ...statements: Statement[]) {
      named(name).transaction((connection) => {
        for (const statement of statements) prepare(connection, statement).stepFinalize()
      })
    },

    select(name: string, query: Statement) {
      const statement = prepare(named(name), query)
      try {
        const rows = []
        while (statement.step()) rows.push({ ...statement.get({}) })
        return rows
      } finally {
        statement.finalize()
      }
    },

    /** The files of the open databases, complete in themselves. */
    exportFiles: () =>
      [...connections.values()].map((connection) => {
        const bytes = sqlite.capi.sqlite3_js_db_export(connection)
        // else its header asks for a log beside it, which not every reader can open
        bytes.fill(1, 18, 20)
        return { path: connection.path, bytes }
      }),
  }
}

export type Engine = ReturnType<typeof startEngine>
