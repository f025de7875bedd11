import { errorJSON } from '@/data/values'
import { database, type Statement } from '@/phone'
import { TABLES } from './schema'

const NAME = 'tolvData'
const PLACE = { name: NAME, path: '_doc/tolvData.db' }

/** The first call finds its tables, whoever makes it. */
async function ensureDatabaseOpen() {
  if (await database.isOpen(PLACE)) return
  await database.open(PLACE)
  await database.execute(NAME, ...missingTables())
}

/** Runs statements that belong together: all of them take effect, or none. */
export async function executeAll(statements: Statement[]) {
  try {
    await ensureDatabaseOpen()
    await database.execute(NAME, ...statements)
  } catch (error) {
    console.error('executeSql failed: ', errorJSON(error), statements[0]?.sql)
    throw error
  }
}

export const executeSql = (sql: string, values?: Statement['values']) => executeAll([{ sql, values }])

type AnyRow = Record<string, string | number | null>

/** Rejects when the statement fails. */
export async function selectSurely<Row = AnyRow>(sql: string, values?: Statement['values']): Promise<Row[]> {
  await ensureDatabaseOpen()
  return database.select<Row>(NAME, { sql, values })
}

/** The rows; none when the statement failed. */
export async function selectSql<Row = AnyRow>(sql: string, values?: Statement['values']): Promise<Row[]> {
  try {
    return await selectSurely<Row>(sql, values)
  } catch (error) {
    console.error('selectSql failed: ', JSON.stringify(sql), '..', errorJSON(error))
    return []
  }
}

/** Creates the tables that are missing; one that exists keeps the columns it has. */
export const initDatabase = () => executeAll(missingTables())

const missingTables = () =>
  Object.entries(TABLES).map(([table, columns]) => ({
    sql: `CREATE TABLE IF NOT EXISTS ${table} (${columns.map(declaration).join(', ')})`,
  }))

/** Columns have no type, so values keep the form in which they were written. */
function declaration(column: string, index: number) {
  if (index === 0) return `${column} UNIQUE`
  const isStamp = column === 'querytime' || column === 'createtime'
  return isStamp ? `${column} TIMESTAMP NOT NULL DEFAULT (datetime('now', 'localtime'))` : column
}

export function closeDatabase() {
  database.close(NAME).catch((error) => console.error('closeDatabase failed: ', errorJSON(error)))
}

export function dropTable() {
  executeSql('DROP TABLE TRAINLIST').catch(() => {})
}
