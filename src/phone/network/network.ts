import { absent } from '../absent'
import type { Files } from '../files/contract'
import type { Download, Request, Upload } from './contract'

/** `request`, `download` and `upload` for the calling document. */
export const networkFor = (_files: Files): { request: Request; download: Download; upload: Upload } => absent('network')
