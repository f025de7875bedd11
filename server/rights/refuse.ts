import { Refusal } from '../ground/refusal'

export function refuse(what: string, table: string): never {
  throw new Refusal(119, `no right to ${what} ${table}`)
}
