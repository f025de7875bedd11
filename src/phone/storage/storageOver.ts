import type { Storage } from './contract'
import { PERSONAL_KEYS, TEXT_KEYS, type Keys, type UserInfo } from './keys'

/** The record in a text, also where it was encoded more than once. */
function decode(text: string): object | null {
  try {
    let value: unknown = text
    while (typeof value === 'string') value = JSON.parse(value)
    return typeof value === 'object' ? value : null
  } catch {
    return null
  }
}

/** The store over its texts in memory. `keep` hears of every change; without a text the key is gone. */
export function storageOver(
  texts: Map<string, string>,
  keep: (key: string, text?: string) => void,
  isKept: (key: string) => Promise<boolean> = async () => true,
): Storage {
  /** Under which name the texts have a key. */
  function placeOf(key: keyof Keys) {
    const person = PERSONAL_KEYS.has(key) && (decode(texts.get('TOLV_USER_INFO') ?? '') as UserInfo | null)?.objectId
    return person ? `${key} ${person}` : key
  }
  // older versions kept one for all: it serves whoever has none yet
  const textOf = (key: keyof Keys) => texts.get(placeOf(key)) || texts.get(key) || null

  return {
    isKept: (key) => isKept(placeOf(key)),
    get<K extends keyof Keys>(key: K) {
      const text = textOf(key)
      if (!text) return null
      return (key in TEXT_KEYS ? text : decode(text)) as Keys[K] | null
    },
    set(key, value) {
      const text = typeof value === 'string' ? value : JSON.stringify(value)
      texts.set(placeOf(key), text)
      keep(placeOf(key), text)
    },
    remove(key) {
      for (const place of new Set([placeOf(key), key])) {
        texts.delete(place)
        keep(place)
      }
    },
    text: textOf,
  }
}

export const memoryStorage = () => storageOver(new Map(), () => {})
