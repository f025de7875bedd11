import { device, storage, webviews } from '@/phone'
import { userDeviceType } from '@/services/device'
import { prepareSettings } from '@/services/practiceSettings'
import { useAppStore } from '@/store'

/** Until then the first screens need the network for themselves. */
const THEORY_AFTER = 10_000

/** What has to stand before the first page opens. */
export function launch() {
  const { deviceId, osName } = device.info()
  useAppStore().setDeviceID(deviceId)
  storage.set('osName', osName)
  storage.set('deviceType', userDeviceType === 'iPad' ? 'ipad' : 'phone')

  prepareSettings()

  if (storage.get('FIRST_APP')) return
  storage.set('FIRST_APP', 'true')
  setTimeout(() => webviews.prefetch('musicTheory'), THEORY_AFTER)
}
