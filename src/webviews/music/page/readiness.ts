import type { PlayPattern } from '@/engine/judging/osmdAnalyser'
import { dialogs } from '@/phone'
import { showToast } from './messages'
import type { PageParts } from './parts'

const TOO_SLOW = '网络太慢，练习要用的文件还没有到，所以没有开始。请检查网络，过一会儿再试。'

export const isRecorded = (mode: PlayPattern) => mode === 'EVALUATION' || mode === 'RECORD_AUDIO'
const listens = (mode: PlayPattern) => isRecorded(mode) || mode === 'FOLLOW'

/** What a take needs is there before it begins, or it doesn't begin. Until then people may do something else. */
export class Readiness {
  private isGivenUp = false

  constructor(private page: PageParts) {}

  /** Loads, and listens. */
  async prepare(mode: PlayPattern) {
    if (!listens(mode)) return
    const { detector, analyser } = this.page.studio
    this.isGivenUp = false
    await this.load(mode)
    await detector.init()
    if (!this.isGivenUp && !document.hidden && mode === analyser.analysisMode) return
    void detector.close()
    throw { info: 'stopped' }
  }

  async load(mode: PlayPattern) {
    if (!listens(mode)) return
    dialogs.showLoading('正在准备')
    const { studio, state } = this.page
    await studio
      .load(state.musicInstrument === 'Piano' && mode === 'EVALUATION')
      .finally(() => void dialogs.hideLoading())
  }

  /** For a take that hasn't begun yet. */
  giveUp() {
    this.isGivenUp = true
  }

  /** Says why there is no take. */
  explain(error: unknown) {
    const { code, info } = Object(error) as { code?: string; info?: string }
    if (info === 'stopped') return
    console.warn('no take:', error)
    if (code === 'refused') showToast('请允许使用麦克风后再试', 3000)
    else if (code === 'missing') showToast('没有找到麦克风', 3000)
    else if (code === 'late') void dialogs.modal({ content: TOO_SLOW, showCancel: false })
    else void this.page.modes.checkSound().then(() => showToast('没有开始，请再试一次', 3000))
  }
}
