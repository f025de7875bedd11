import { setAhead } from '@/data/clock'
import { absent } from './absent'
import { serveBrowserBack } from './dialogs/browserBack'
import { dialogsFor } from './dialogs/dialogs'
import { eventsFor } from './events/events'
import { servedFiles } from './files/ownFiles'
import { linksFor } from './links/links'
import { networkFor } from './network/network'
import { noHooks } from './pages/noHooks'
import type { Phone, PhoneHost, SharedPhone } from './phone'
import { lasting } from './scope'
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
  if (connected) setAhead(Number(connected.phone.storage.get('CLOCK_AHEAD')))
  const shared = connected?.phone ?? nowhere()
  return (phone = {
    ...shared,
    ...noHooks,
    ...networkFor(shared.files),
    ownStore,
    view: connected?.view ?? absent<Phone['view']>('view', { inPhone: false, recovered: false }),
    WebviewBox: {},
  })
}

/** Made at the first call: the app's own document and the tests get another one in time. */
function atFirstCall<T extends object>(make: () => T): T {
  let made: T | undefined
  return new Proxy({} as T, { get: (_, name) => (made ??= make())[name as keyof T] })
}

function nowhere(): SharedPhone {
  const scope = () => lasting(window)
  return {
    pages: absent('pages'),
    dialogs: atFirstCall(() => {
      serveBrowserBack()
      return dialogsFor(scope(), 0)
    }),
    storage: absent<Phone['storage']>('storage', { get: () => null, text: () => null }),
    files: absent<Phone['files']>('files', servedFiles),
    zip: absent('zip'),
    database: absent('database'),
    webviews: absent<Phone['webviews']>('webviews', { get: () => undefined, top: () => undefined }),
    device: absent('device'),
    permissions: absent('permissions'),
    media: absent('media'),
    plugins: absent('plugins'),
    messenger: absent('messenger'),
    links: atFirstCall(() => ({ ...linksFor(scope()), isInstalled: () => false })),
    events: atFirstCall(() => eventsFor(scope())),
  }
}
