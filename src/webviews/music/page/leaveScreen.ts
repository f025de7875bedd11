import { device, storage, view } from '@/phone'
import { commonAPI } from '@/webviews/shared/page/commonAPI'

/** Gives the screen back as the other pages need it, and ends the page. */
export async function leaveScreen() {
  storage.remove('LOAD_MUSIC_PARAMS')
  device.lockOrientation('portrait-primary')
  await commonAPI.delaySeconds(0.05)
  device.setFullScreen(false)
  storage.set('IS-TRAIN-PAGE-FLASH', 'flash-train-page')
  await commonAPI.delaySeconds(0.15)
  view.close()
}
