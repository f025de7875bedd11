import { dialogs } from '@/phone'

/** For a page whose clicks can't be heard. */
export function tellWithoutSound(error: unknown) {
  console.error('no sound:', error)
  void dialogs.modal({ content: 'No web audio support in this browser!', showCancel: false })
}
