import { ref } from 'vue'
import type { ExamLevel } from '@/data/catalogue'
import { pause } from '@/data/pause'
import { dialogs } from '@/phone'
import { fetchFiles, getServerResourceList, type DownloadItem } from '@/services/files'
import { filesToFetch, isOutdated, recordLevel } from './levelFiles'

/** Sees to it that the scores of the tapped level are on the phone. */
export function useLevelDownload() {
  const showDownLoadView = ref(false)
  let running = new AbortController()
  let taps = 0
  /** What is still to come of the level tapped last. */
  let missing = new Set<DownloadItem>()
  let chosen: { name: string; level: ExamLevel; missing: Set<DownloadItem> } | undefined

  /** Answers whether the level can be chosen: it can as soon as the user wanted the download, however that ended. */
  async function prepare(name: string, level: ExamLevel): Promise<boolean> {
    const mine = ++taps
    const files = await filesToFetch(name, level)
    if (mine !== taps) return false
    missing = files
    if (files.size && !((await wantsDownload()) && (await downLoadFile()))) return false
    chosen = { name, level, missing: files }
    return true
  }

  async function wantsDownload() {
    const answer = await dialogs.modal({ content: '需要下载当前乐谱资源' })
    if (answer === 'cancel') dialogs.toast('已取消', { ms: 1000 })
    return answer === 'confirm'
  }

  /** Goes on with what is missing. Pieces whose files don't arrive fetch them when they are opened. */
  async function downLoadFile(): Promise<boolean> {
    running.abort()
    const { signal } = (running = new AbortController())
    if ((await getServerResourceList()) === false) {
      dialogs.toast('网络错误，请检查网络', { ms: 2000 })
      return false
    }
    showDownLoadView.value = true
    await fetchFiles(missing, signal)
    if (!missing.size) {
      await pause(400)
      if (!signal.aborted) showDownLoadView.value = false
    }
    return true
  }

  function downLoadAbort() {
    running.abort()
    showDownLoadView.value = false
  }

  /** Older files that are still here must not pass for new ones. */
  function record() {
    if (chosen && !(chosen.missing.size && isOutdated(chosen.name, chosen.level)))
      recordLevel(chosen.name, chosen.level)
  }

  return { showDownLoadView, prepare, downLoadFile, downLoadAbort, record }
}
