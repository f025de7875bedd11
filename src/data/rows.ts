import type { Given, Pointer, TableName, Tables } from './backend'

type Column<T extends TableName> = keyof Tables[T] & string

/** What `include` takes: a pointer column, or a way through it: "band", "band.creator". */
export type Path<T extends TableName> = Column<T> | `${Column<T>}.${string}`

type First<P extends string> = P extends `${infer C}.${string}` ? C : P
type Rest<P extends string, C extends string> = P extends `${C}.${infer R}` ? R : never
type Target<V, P extends string> = V extends Pointer<infer U> ? Row<U, P> & { __type: 'Object'; className: U } : V

/** A row as read: `Row<'bandUserRelation', 'member' | 'band.creator'>` holds the rows that were included, not pointers. */
export type Row<T extends TableName, P extends string = never> = Given & {
  [C in keyof Tables[T]]: C extends First<P> ? Target<Tables[T][C], Rest<P, C>> : Tables[T][C]
}

/** A row that was read elsewhere, so nobody can be sure which of its pointers were included. */
export type HandedRow<T extends TableName> = Partial<Given> & {
  [C in keyof Tables[T]]?: Tables[T][C] extends Pointer<infer U> | undefined
    ? { objectId: string } & HandedRow<U>
    : Tables[T][C]
}
