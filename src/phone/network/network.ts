import type { Files } from '../files/contract'
import type { Download, Request, Upload } from './contract'
import { downloadInto } from './download'
import { request } from './request'
import { uploadFrom } from './upload'

/** `request`, `download` and `upload` for the calling document; what it started ends with it. */
export const networkFor = (files: Files): { request: Request; download: Download; upload: Upload } => ({
  request,
  download: downloadInto(files),
  upload: uploadFrom(files),
})
