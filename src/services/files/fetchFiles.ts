import type { DownloadItem } from './batch'
import { downloadTargetFile } from './download'
import { batch, clearProgress, showFailure } from './progress'

/**
 * Fetches one file after the other and takes those that arrive out of the set, so that another try goes on where this
 * one ended. An older file stays until the new one is complete.
 */
export async function fetchFiles(files: Set<DownloadItem>, signal: AbortSignal) {
  clearProgress()
  const all = [...files]
  batch.count = all.length
  for (const [index, file] of all.entries()) {
    // whoever tries again counts for themselves
    if (signal.aborted) return
    batch.index = index + 1
    if (await downloadTargetFile(file.netUrl, true, file.localUrl)) files.delete(file)
  }
  batch.count = batch.index = 1
  // the last one may have arrived
  if (files.size && !signal.aborted) showFailure()
}
