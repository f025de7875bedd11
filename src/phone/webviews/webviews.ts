import { absent } from '../absent'
import type { Scope } from '../scope'
import type { View, Webviews } from './contract'

export const webviewsFor = (_scope: Scope): Webviews => absent('webviews')

/** What the document in a web view's window opens, ends with that web view. */
export const scopeOf = (window: Window): Scope => ({ window, ended: new AbortController().signal })

/** The web view that runs in the window; for the app's own document one that does nothing. */
export const viewOf = (_window: Window): View => absent('view')
