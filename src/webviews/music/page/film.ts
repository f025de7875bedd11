import type { PlayPattern } from '@/engine/judging/osmdAnalyser'
import { hideLoading, showLoading, showToast } from './messages'
import type { Studio } from './studio'

const WITHOUT_COUNT_IN = 2000 // ms

/** A film of the screen while somebody plays. */
export class Film {
  private isRunning = false

  constructor(private studio: Studio) {}

  /** Answers whether it has begun. `step` is the first that will be played. */
  async start(mode: PlayPattern, step: number): Promise<boolean> {
    const { player, screenRecorder } = this.studio
    const delay = mode === 'FOLLOW' ? WITHOUT_COUNT_IN : Math.floor(player.getDelayToDoDurationMs(step))
    try {
      await screenRecorder.init()
      await screenRecorder.startRecord(delay)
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
    const isKept = await this.studio.screenRecorder.stopRecord().then(
      () => true,
      () => false,
    )
    hideLoading()
    if (isKept) showToast('录屏结束，可以从相册中选择视频分享给好友', 3000)
  }
}
