import { lastPart } from '@/data/paths'
import { phoneError } from '../error'
import type { Files } from '../files/contract'

/** Callers name sounds and pictures by file path or by address; only a path begins with one of the phone's roots. */
export const isFile = (source: string) => /^\/*_(doc|documents|downloads|temp|www)\//.test(source)

/** What `<img>`, `<audio>` and `<video>` can load. */
export const addressOf = async (files: Files, source: string) => (isFile(source) ? files.address(source) : source)

export const nameOf = (source: string) => lastPart(source.replace(/[?#].*/, ''))

export async function read(files: Files, source: string): Promise<Blob> {
  const answer = await fetch(await addressOf(files, source)).catch(() => undefined)
  if (!answer?.ok) throw phoneError('missing', `nothing at ${source}`)
  return answer.blob()
}
