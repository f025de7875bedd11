import { createApp } from 'vue'
import { setAhead } from '@/data/clock'
import { startBench } from './bench'
import CannotOpen from './CannotOpen.vue'
import { claimPhone } from './claim'
import { openDatabase } from './database/database'
import { deviceFor } from './device/device'
import { dialogsFor } from './dialogs/dialogs'
import { eventsFor } from './events/events'
import { onFilesLost, openFiles, TOO_OLD } from './files/files'
import { dialogs, events, usePhone } from './index'
import { linksFor } from './links/links'
import { tellLogin } from './login'
import { mediaFor } from './media/media'
import { messengerFor } from './messenger/messenger'
import { networkFor } from './network/network'
import { appHooks, pageHooks, pages } from './pages/pages'
import { lookForNewBuild } from './pages/stack'
import { permissionsFor } from './permissions/permissions'
import type { SharedPhone } from './phone'
import { pluginsFor } from './plugins/plugins'
import { lasting, type Scope } from './scope'
import { spareSecondTaps } from './secondTap'
import type { PhoneSettings } from './settings'
import { ownStore } from './storage/ownStore'
import { openStorage } from './storage/storage'
import WebviewBox from './webviews/WebviewBox.vue'
import { scopeOf, viewOf, webviewsFor } from './webviews/webviews'

export { startPages } from './pages/pages'

async function whyNot(error: unknown) {
  if (error === TOO_OLD || !('getDirectory' in navigator.storage)) return 'old'
  // in a private window of Safari the files can't be reached at all
  return navigator.storage.getDirectory().then(
    () => 'unknown',
    () => 'private',
  )
}

/** In place of an app that can't start. */
export async function showFailure(error: unknown): Promise<never> {
  createApp(CannotOpen, { reason: await whyNot(error) }).mount('#app')
  throw error
}

/**
 * Makes this document the owner of the phone: stored keys are loaded and the workers run when it resolves. Import the
 * rest of the app only then.
 */
export async function startPhone(settings: PhoneSettings): Promise<void> {
  startBench()
  await claimPhone()
  const opening = Promise.all([openStorage(), openFiles(), openDatabase()])
  const [storage, { files, zip }, database] = await opening.catch(showFailure)
  // else Safari deletes everything after seven days without a visit
  void navigator.storage.persist?.()

  tellLogin(storage, settings)
  setAhead(Number(storage.get('CLOCK_AHEAD')))

  const phoneFor = (scope: Scope): SharedPhone => {
    const device = deviceFor(scope, settings)
    return {
      pages,
      storage,
      files,
      zip,
      database,
      device,
      dialogs: dialogsFor(scope),
      webviews: webviewsFor(scope),
      permissions: permissionsFor(scope),
      media: mediaFor(scope, files),
      plugins: pluginsFor(scope, files, settings),
      messenger: messengerFor(scope, files, settings),
      links: linksFor(scope),
      events: eventsFor(scope),
    }
  }

  const watchFiles = onFilesLost(() => {
    const content = '这个窗口留不住练习记录和下载的曲谱，浏览器已经把它们清除了。请在普通窗口（不是无痕窗口）里打开。'
    void dialogs.modal({ title: '提示', content, showCancel: false })
  })
  /** What every document needs. */
  function attend(window: Window) {
    watchFiles(window)
    spareSecondTaps(window)
    window.addEventListener('vite:preloadError', lookForNewBuild)
  }
  window.phoneHost = {
    connect(window) {
      attend(window)
      return { phone: phoneFor(scopeOf(window)), view: viewOf(window) }
    },
  }
  usePhone({
    ...phoneFor(lasting(window)),
    ...pageHooks,
    ...appHooks,
    ...networkFor(files),
    ownStore,
    view: viewOf(window),
    WebviewBox,
  })
  attend(window)
  window.addEventListener('online', () => events.emit('online'))
}
