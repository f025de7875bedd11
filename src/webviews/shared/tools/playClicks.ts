import type { ClickSettings, StandAloneMetroPlayer } from '@/engine/clicks/standAloneMetroPlayer'
import { dialogs } from '@/phone'

/** Answers whether they can be heard. If not, it has said so. */
export async function playClicks(player: StandAloneMetroPlayer, settings: ClickSettings): Promise<boolean> {
  player.setConfig(settings)
  try {
    await player.play()
    return true
  } catch (error) {
    console.error('no sound:', error)
    const hasAudio = typeof AudioContext !== 'undefined'
    const content = hasAudio ? '节拍声没有加载成功，请稍后再试' : 'No web audio support in this browser!'
    void dialogs.modal({ content, showCancel: false })
    return false
  }
}
