import { absent } from '../absent'
import type { Files, Zip } from './contract'

export const openFiles = async (): Promise<{ files: Files; zip: Zip }> => ({
  files: absent('files'),
  zip: absent('zip'),
})
