/**
 * The phone as the app sees it. Everything above imports from here, in native pages and web views alike.
 *
 * - A failed promise rejects with a `PhoneError`; test its `code`, never `instanceof`: values may come from another document.
 * - Calls on one thing (a file, the database, a plugin object) take effect in the order they were made, awaited or not.
 * - What a web view opened ends with it. Its statements and file writes are still carried out, but its own code behind
 *   an `await` no longer runs once the frame is gone: a view finishes its work, then closes.
 */
import { localPhone } from './local'
import type { Phone } from './phone'

export type * from './phone'
export type * from './error'
export type * from './database/contract'
export type * from './device/contract'
export type * from './dialogs/contract'
export type * from './events/contract'
export type * from './files/contract'
export type * from './links/contract'
export type * from './media/contract'
export type * from './messenger/contract'
export type * from './network/contract'
export type * from './pages/contract'
export type * from './permissions/contract'
export type * from './plugins/contract'
export type * from './storage/contract'
export type * from './storage/keys'
export type * from './webviews/contract'

// Importers see these change: the app's document gets its phone when it has started, a test the one it hands in.
export let { pages, dialogs, storage, ownStore, files, zip, database, webviews, view, WebviewBox }: Phone = localPhone()
export let { request, download, upload, device, permissions, media, plugins, messenger, links, events }: Phone =
  localPhone()
export let { onLoad, onShow, onReady, onHide, onUnload, onPullDownRefresh, onBackPress }: Phone = localPhone()
export let { onLaunch, onAppShow, onAppHide }: Phone = localPhone()

/** For `startPhone` and `fakePhone` alone. */
export function usePhone(phone: Phone) {
  ;({ pages, dialogs, storage, ownStore, files, zip, database, webviews, view, WebviewBox } = phone)
  ;({ request, download, upload, device, permissions, media, plugins, messenger, links, events } = phone)
  ;({ onLoad, onShow, onReady, onHide, onUnload, onPullDownRefresh, onBackPress } = phone)
  ;({ onLaunch, onAppShow, onAppHide } = phone)
}
