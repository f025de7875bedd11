/**
 * One statement with a value for each "?". Values are always bound: absent and `null` as "", booleans as 1 and 0, whole
 * numbers as integers. Missing values count as absent, surplus ones are ignored.
 */
export interface Statement {
  sql: string
  values?: (string | number | boolean | null | undefined)[]
}

/**
 * The phone's SQLite. The app opens a database once, with its path; from then on everybody uses it by name. Statements
 * run in the order of the calls, and a failed one rejects with SQLite's message.
 */
export interface Database {
  /** Whether an earlier start has kept anything. Known at once; all other calls wait until SQLite has loaded. */
  wasUsed(): Promise<boolean>
  isOpen(o: { name: string; path: string }): Promise<boolean>
  open(o: { name: string; path: string }): Promise<void>
  close(name: string): Promise<void>
  /** One transaction: all statements take effect or none, and nobody else's run between them. */
  execute(name: string, ...statements: Statement[]): Promise<void>
  /** Rows are keyed by the column text as written: "COUNT(*)". */
  select<Row = Record<string, string | number | null>>(name: string, statement: Statement): Promise<Row[]>
}
