export interface Statement {
  sql: string
  values?: (string | number | boolean | null | undefined)[]
}
export interface Database {
  isOpen(o: { name: string; path: string }): Promise<boolean>
  open(o: { name: string; path: string }): Promise<void>
  close(name: string): Promise<void>
  execute(name: string, ...statements: Statement[]): Promise<void> // several: one transaction
  select<Row = Record<string, string | number | null>>(name: string, statement: Statement): Promise<Row[]>
}
