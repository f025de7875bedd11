/** How the app gets ready: resources, catalogue, user, and what the splash page shows meanwhile. */
export { localBanners, type Banner } from './banners'
export { restoreUser } from './restoreUser'
export { prepare, readyJSONData } from './start'
export type { AppUpdate } from './versionFile'
