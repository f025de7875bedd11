import type { Keys, OwnKeys } from './keys'

/**
 * The app's one key-value store, seen at once by pages and web views. A value survives a reload right after `set`.
 * Missing, empty and unreadable all read as `null`: to write the empty text, remove the key.
 */
export interface Storage {
  /** A fresh copy at every call. */
  get<K extends keyof Keys>(key: K): Keys[K] | null
  set<K extends keyof Keys>(key: K, value: Keys[K]): void
  remove(key: keyof Keys): void
  /** Whether the value outlasts the app, after another try if need be. `false`: the phone is full. */
  isKept(key: keyof Keys): Promise<boolean>
  /** As stored, for the diagnostic dump. */
  text(key: keyof Keys): string | null
}

/** The small store of one web-view app. */
export interface OwnStore<A extends keyof OwnKeys> {
  get(key: OwnKeys[A]): string | null
  /** `false`: no room, nothing changed. */
  set(key: OwnKeys[A], text: string): boolean
  remove(key: OwnKeys[A]): void
}
export type OpenOwnStore = <A extends keyof OwnKeys>(app: A) => OwnStore<A>
