/*
 * Puts together a whole phone for tests and installs it with `usePhone`. Parts that are objects go
 * through `capability`, which lays the test's methods over those in memory and leaves the others
 * to `absent`; parts that are functions are replaced whole. Files and zip share one tree, and the
 * databases in memory are handed to it, so that an archive can contain them.
 */
import { absent } from './absent'
import { memoryDatabase } from './database/memory'
import type { DeviceInfo } from './device/contract'
import { phoneError } from './error'
import { eventsFor } from './events/events'
import { memoryFiles } from './files/memory'
import { usePhone } from './index'
import { noHooks } from './pages/noHooks'
import type { Phone } from './phone'
import { lasting } from './scope'
import type { OpenOwnStore } from './storage/contract'
import { memoryStorage } from './storage/storageOver'

/**
 * A function has to be handed in whole, while an object may bring just the methods that the test
 * needs.
 */
export type Faked<T> = T extends (...args: never[]) => unknown ? T : Partial<T>
type Parts = { [P in keyof Phone]?: Faked<Phone[P]> }

const android: DeviceInfo = {
  deviceId: 'fake-phone',
  system: 'Android',
  osName: 'android',
  osVersion: '14',
  brand: 'Android',
  model: 'Phone',
  isTablet: false,
  screenWidth: 390,
  screenHeight: 844,
  windowWidth: 390,
  windowHeight: 844,
  statusBarHeight: 24,
  pixelRatio: 3,
  lessMotion: false,
  appVersion: '1.0.0',
  appVersionCode: 1,
}

const nothing = () => {}

function memoryOwnStore(): OpenOwnStore {
  // One map for all apps, kept apart by the key: `question` of `theory` lies under
  // `theory.question`.
  const texts = new Map<string, string>()
  return (app) => ({
    get: (key) => texts.get(`${app}.${key}`) || null,
    // `Map.set` answers the map, so this is `true` every time: writing doesn't fail here.
    set: (key, text) => Boolean(texts.set(`${app}.${key}`, text)),
    remove: (key) => void texts.delete(`${app}.${key}`),
  })
}

const missing = (name: string) => phoneError('missing', `${name} is not available here`)
const transfer = (name: string) => () => {
  const finished = Promise.reject(missing(name))
  // Keeps a test that ignores `finished` from failing on an unhandled rejection. Whoever awaits
  // `finished` still gets the error.
  finished.catch(nothing)
  return { finished, abort: nothing }
}

/**
 * A phone without a browser: storage, files and database in memory, an Android device, and the rest as the test hands it
 * in. A call that has neither rejects with its own name; one without an answer does nothing.
 */
export function fakePhone(parts: Parts = {}) {
  // The test's part is spread last and so wins; one that is left out is `undefined` and adds
  // nothing.
  const capability = <P extends keyof Phone>(name: P, memory: Partial<Phone[P]> = {}) =>
    absent<Phone[P] & object>(name, { ...memory, ...parts[name] } as Partial<Phone[P] & object>)
  const { database, exportDatabases } = memoryDatabase()
  const { files, zip } = memoryFiles(exportDatabases)

  // The order counts: `functionsOf(parts)` stands last, so that a function from the test replaces
  // the default above it.
  usePhone({
    pages: capability('pages'),
    dialogs: capability('dialogs', { takeBack: () => nothing }),
    storage: capability('storage', memoryStorage()),
    files: capability('files', files),
    zip: capability('zip', zip),
    database: capability('database', database),
    webviews: capability('webviews', { get: nothing as () => undefined, top: nothing as () => undefined }),
    device: capability('device', { info: () => ({ ...android }), askInfo: async () => ({ ...android }) }),
    permissions: capability('permissions'),
    media: capability('media'),
    plugins: capability('plugins'),
    messenger: capability('messenger'),
    links: capability('links', { isInstalled: () => false }),
    events: capability('events', eventsFor(lasting(globalThis.window))),
    view: capability('view', { inPhone: true, recovered: false, ready: async () => {} }),

    request: async () => Promise.reject(missing('request')),
    download: transfer('download'),
    upload: transfer('upload'),
    ownStore: memoryOwnStore(),
    WebviewBox: { render: () => null, ...parts.WebviewBox },
    ...noHooks,
    ...functionsOf(parts),
  })
}

/**
 * Objects must stay out. With `{ dialogs: { modal } }` the bare object would replace the merged
 * one, and `takeBack` would be lost.
 */
const functionsOf = (parts: Parts) =>
  Object.fromEntries(Object.entries(parts).filter(([, part]) => typeof part === 'function')) as Partial<Phone>
