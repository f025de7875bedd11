import { absent } from './absent'
import { networkFor } from './network/network'
import type { Phone, PhoneHost, SharedPhone } from './phone'
import { ownStore } from './storage/ownStore'

/** The app's document above this one, if this is the document of a web view. */
function host(): PhoneHost | undefined {
  if (typeof window === 'undefined' || window.parent === window) return undefined
  try {
    return window.parent.phoneHost
  } catch {
    return undefined // framed by a page of another address
  }
}

let phone: Phone | undefined

/** The phone of a web view's document, or, for a page alone in a browser, what a browser alone can do. */
export function localPhone(): Phone {
  if (phone) return phone
  const connected = host()?.connect(window)
  const hook = () => {}
  const hooks = {
    onLoad: hook,
    onShow: hook,
    onReady: hook,
    onHide: hook,
    onUnload: hook,
    onPullDownRefresh: hook,
    onBackPress: hook,
  }
  const shared = connected?.phone ?? nowhere()
  return (phone = {
    ...shared,
    ...hooks,
    onLaunch: hook,
    onAppShow: hook,
    onAppHide: hook,
    ...networkFor(shared.files),
    ownStore,
    view: connected?.view ?? absent<Phone['view']>('view', { inPhone: false, recovered: false }),
    WebviewBox: {},
  })
}

function nowhere(): SharedPhone {
  return {
    pages: absent('pages'),
    dialogs: absent('dialogs'),
    storage: absent<Phone['storage']>('storage', { get: () => null, text: () => null }),
    files: absent('files'),
    zip: absent('zip'),
    database: absent('database'),
    webviews: absent<Phone['webviews']>('webviews', { get: () => undefined, top: () => undefined }),
    device: absent('device'),
    permissions: absent('permissions'),
    media: absent('media'),
    plugins: absent('plugins'),
    messenger: absent('messenger'),
    links: absent<Phone['links']>('links', { isInstalled: () => false }),
    events: absent('events'),
  }
}
