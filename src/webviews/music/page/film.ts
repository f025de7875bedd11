import { worked } from '@/data/worked'
import type { PlayPattern } from '@/engine/judging/osmdAnalyser'
import { hideLoading, showLoading, showToast } from './messages'
import type { Studio } from './studio'

const WITHOUT_COUNT_IN = 2000 // ms

/** A call ends a film, too; nobody reads meanwhile what became of it. */
async function inSight() {
  while (document.hidden)
    await new Promise((change) => document.addEventListener('visibilitychange', change, { once: true }))
}

/** A film of the screen while somebody plays. */
export class Film {
  private isRunning = false

  constructor(private studio: Studio) {}

  /** Answers whether it has begun. `step` is the first that will be played. */
  async start(mode: PlayPattern, step: number, title: string): Promise<boolean> {
    const { player, screenRecorder } = this.studio
    const delay = mode === 'FOLLOW' ? WITHOUT_COUNT_IN : Math.floor(player.getDelayToDoDurationMs(step))
    try {
      await screenRecorder.init()
      await screenRecorder.startRecord(delay, title)
      this.isRunning = true
    } catch (error) {
      console.warn('no film of the screen:', error)
      const isMissing = (error as { code?: string }).code === 'missing'
      showToast(isMissing ? '这里不能录屏，请使用手机自带的录屏' : '录屏没有开始', 3000)
    }
    return this.isRunning
  }

  async end() {
    if (!this.isRunning) return
    this.isRunning = false
    showLoading('结束录屏')
    const isKept = await worked(this.studio.screenRecorder.stopRecord())
    hideLoading()
    const outcome = isKept ? '录屏已下载，在“下载”文件夹里，可以分享给好友' : '录屏没有保存成功'
    void inSight().then(() => showToast(outcome, 3000))
  }
}
