import { dialogs } from '@/phone'

/** For clicks that can't be heard. */
export function tellWithoutSound(error: unknown) {
  console.error('no sound:', error)
  const hasAudio = typeof AudioContext !== 'undefined'
  const content = hasAudio ? '节拍声没有加载成功，请稍后再试' : 'No web audio support in this browser!'
  void dialogs.modal({ content, showCancel: false })
}
