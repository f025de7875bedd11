import type { Storage } from './contract'
import { TEXT_KEYS, type Keys } from './keys'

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
  return {
    isKept,
    get<K extends keyof Keys>(key: K) {
      const text = texts.get(key)
      if (!text) return null
      return (key in TEXT_KEYS ? text : decode(text)) as Keys[K] | null
    },
    set(key, value) {
      const text = typeof value === 'string' ? value : JSON.stringify(value)
      texts.set(key, text)
      keep(key, text)
    },
    remove(key) {
      texts.delete(key)
      keep(key)
    },
    text: (key) => texts.get(key) || null,
  }
}

export const memoryStorage = () => storageOver(new Map(), () => {})
