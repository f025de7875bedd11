import type { Component } from 'vue'
import type { Database } from './database/contract'
import type { Device } from './device/contract'
import type { Dialogs } from './dialogs/contract'
import type { Events } from './events/contract'
import type { Files, Zip } from './files/contract'
import type { Links } from './links/contract'
import type { Media } from './media/contract'
import type { Messenger } from './messenger/contract'
import type { Download, Request, Upload } from './network/contract'
import type { AppHooks, PageHooks, Pages } from './pages/contract'
import type { Permissions } from './permissions/contract'
import type { Plugins } from './plugins/contract'
import type { OpenOwnStore, Storage } from './storage/contract'
import type { View, Webviews } from './webviews/contract'

/** What every document shares: it lives in the app's own document. */
export interface SharedPhone {
  pages: Pages
  dialogs: Dialogs
  storage: Storage
  files: Files
  zip: Zip
  database: Database
  webviews: Webviews
  device: Device
  permissions: Permissions
  media: Media
  plugins: Plugins
  messenger: Messenger
  links: Links
  events: Events
}

/** The phone as one document sees it. The hooks and `WebviewBox` serve the native pages alone. */
export interface Phone extends SharedPhone, PageHooks, AppHooks {
  request: Request
  download: Download
  upload: Upload
  ownStore: OpenOwnStore
  view: View
  WebviewBox: Component
}

/** How the document of a web view reaches the phone of the app's document. */
export interface PhoneHost {
  /** The phone for the document in `window`; whatever it opens ends with the web view. */
  connect(window: Window): { phone: SharedPhone; view: View }
}

declare global {
  interface Window {
    phoneHost?: PhoneHost
  }
}
