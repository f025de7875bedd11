import type { App } from 'vue'
import { absent } from '../absent'
import type { AppHooks, PageHooks, Pages, PageTable } from './contract'

export const pages: Pages = absent('pages')
export const pageHooks: PageHooks = absent('pageHooks')
export const appHooks: AppHooks = absent('appHooks')

/** Mounts the app with its table of pages and opens the first. */
export function startPages(_app: App, _table: PageTable) {}
