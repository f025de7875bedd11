import { ref, shallowRef } from 'vue'
import type { ExamLevel } from '@/data/catalogue'
import { dialogs } from '@/phone'
import { getServerResourceList } from '@/services/files'
import { fetchFiles, filesToFetch, isOutdated, recordLevel, type LevelFile } from './levelFiles'

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Sees to it that the scores of the tapped level are on the phone. */
export function useLevelDownload() {
  const showDownLoadView = ref(false)
  /** What is still to come of the level tapped last. */
  const waiting = shallowRef<LevelFile[]>([])
  let tapped: { name: string; level: ExamLevel } | undefined
  let running = new AbortController()

  /** Answers whether the level can be chosen: it can as soon as the user wanted the download, however that ended. */
  async function prepare(name: string, level: ExamLevel): Promise<boolean> {
    const mine = (tapped = { name, level })
    const files = await filesToFetch(name, level)
    if (mine !== tapped) return false
    waiting.value = files
    if (!files.length) return true

    const answer = await dialogs.modal({ content: '需要下载当前乐谱资源' })
    if (answer === 'cancel') dialogs.toast('已取消', { ms: 1000 })
    return answer === 'confirm' && (await downLoadFile())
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
    await fetchFiles(waiting.value, signal)
    if (!waiting.value.length) {
      await wait(400)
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
    if (tapped && !(waiting.value.length && isOutdated(tapped.name, tapped.level)))
      recordLevel(tapped.name, tapped.level)
  }

  return { showDownLoadView, prepare, downLoadFile, downLoadAbort, record }
}
