import { absent } from './absent'
import { usePhone } from './index'
import type { Phone } from './phone'

export type Faked<T> = T extends (...args: never[]) => unknown ? T : Partial<T>

/** A phone without a browser: what the test hands in, over storage, files and database in memory. */
export function fakePhone(parts: { [P in keyof Phone]?: Faked<Phone[P]> } = {}) {
  usePhone(absent<Phone>('phone', parts as Partial<Phone>))
}
