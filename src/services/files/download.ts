import { MUSIC_BASE_URL } from '@/data/config'
import { download } from '@/phone'
import { local_type, staysInside } from './localFiles'
import { clearProgress, showFailure, watchDownload } from './progress'

const ANSWER_WITHIN = 3000

let currentDownloadTask: { abort(): void } | undefined

/**
 * Fetches one file: a relative path from the score store to the same place below the public documents root, or a full
 * address to `localPath`. Answers whether it arrived.
 */
export async function downloadTargetFile(
  address: string,
  isFull?: boolean,
  localPath = local_type + address,
): Promise<boolean> {
  if (!staysInside(localPath)) return failed()
  const task = download(isFull ? address : `${MUSIC_BASE_URL}/${address}`, localPath, {
    answerWithin: ANSWER_WITHIN,
    onProgress: watchDownload(),
  })
  let aborted = false
  currentDownloadTask = {
    abort() {
      aborted = true
      task.abort()
    },
  }
  const { status } = await task.finished
  // an abort can come when all is received and the file is being written; the user gave it up all the same
  return (status === 200 && !aborted) || failed()
}

function failed() {
  showFailure()
  return false
}

/** Ends the download started last; a batch goes on with its next file. */
export function downLoadAbort() {
  if (!currentDownloadTask) return
  clearProgress()
  currentDownloadTask.abort()
}
