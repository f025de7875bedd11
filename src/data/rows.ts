import type { Given, Pointer, TableName, Tables } from './backend'

type Column<T extends TableName> = keyof Tables[T] & string

/** What `include` takes: a pointer column, or a way through it: "band", "band.creator". */
export type Path<T extends TableName> = Column<T> | `${Column<T>}.${string}`

type First<P extends string> = P extends `${infer C}.${string}` ? C : P
type Rest<P extends string, C extends string> = P extends `${C}.${infer R}` ? R : never
type Target<V, P extends string> =
  V extends Pointer<infer U> ? Row<U, P> & { __type: 'Object'; className: U } : V

/** A row as read: `Row<'bandUserRelation', 'member' | 'band.creator'>` holds the rows that were included, not pointers. */
export type Row<T extends TableName, P extends string = never> = Given & {
  [C in Column<T>]: C extends First<P> ? Target<Tables[T][C], Rest<P, C>> : Tables[T][C]
}
