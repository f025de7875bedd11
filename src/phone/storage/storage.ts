import { absent } from '../absent'
import type { Storage } from './contract'

export const openStorage = async (): Promise<Storage> =>
  absent<Storage>('storage', { get: () => null, text: () => null })
