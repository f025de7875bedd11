/*
 * Keeps an app's texts in `localStorage` under keys that carry the app's name; an empty text reads
 * as null, and a write that throws answers false.
 */
import { ownName } from '../bench'
import type { OpenOwnStore } from './contract'

export const ownStore: OpenOwnStore = (app) => {
  const place = (key: string) => ownName(`${app}.${key}`)
  return {
    get: (key) => localStorage.getItem(place(key)) || null,
    set(key, text) {
      try {
        localStorage.setItem(place(key), text)
        return true
      } catch {
        return false
      }
    },
    remove: (key) => localStorage.removeItem(place(key)),
  }
}
