import type { OnProgress } from '@/phone'
import { useAppStore } from '@/store'

const nothing = { netWorkSpeed: 0, percentage: 0, totalSize: 0, downloadedSize: 0 }
export const clearProgress = () => useAppStore().downLoadProgress({ isErrorFlag: false, ...nothing })
export const showFailure = () => useAppStore().downLoadProgress({ isErrorFlag: true, ...nothing })

/** A unit ends at 100 of it: 150 bytes are "0.15 KB". */
export function formatByteSize(bytes: number): string {
  let size = Number(bytes)
  for (const unit of ['B', 'KB', 'M']) {
    if (size < 100) return `${size.toFixed(2)} ${unit}`
    size /= 1000
  }
  return `${size.toFixed(2)} G`
}

/** Which file of the running batch is being fetched, from 1. */
export const batch = { index: 1, count: 1 }

/** Tells the store how one file gets on. The bar covers the whole batch, so that it never runs backwards. */
export function watchDownload(): OnProgress {
  const start = performance.now()
  return ({ done, total }) => {
    const share = total ? done / total : 0
    const seconds = Math.max(performance.now() - start, 1) / 1000
    useAppStore().downLoadProgress({
      isErrorFlag: false,
      percentage: Math.floor(((batch.index - 1 + share) / batch.count) * 100),
      downloadedSize: formatByteSize(done),
      totalSize: formatByteSize(total || done),
      netWorkSpeed: formatByteSize(done / seconds),
    })
  }
}
