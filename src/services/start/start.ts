import { formatDateTime } from '@/data/dates'
import { pause } from '@/data/pause'
import { errorJSON } from '@/data/values'
import { database, storage, type ResourceList } from '@/phone'
import { initDatabase } from '@/practice'
import { useAppStore } from '@/store'
import { refreshWelcomeHint } from '../account'
import { me } from '../currentUser'
import { askViewer, type BannerChoice, bannersFor } from './banners'
import { loadCatalogue } from './catalogue'
import { initMusicHandPositionJSON, installedResources } from './resources'
import { restoreUser } from './restoreUser'
import { soon } from './soon'
import type { StartTrace } from './trace'
import { updataResource, versionOf } from './updataResource'
import { askVersion, keepVersion, offeredUpdate, type AppUpdate } from './versionFile'

/** What the start has to show while it works. */
export interface Splash {
  showBanners(choice: BannerChoice): void
  offerUpdate(update: AppUpdate): void
}

/** The catalogue of the phone, or what the app brings along. */
const readyCatalogue = () => installedResources().then(() => loadCatalogue())

/** What every page may count on. The app runs without the splash page when a page is opened by its address. */
export async function prepare() {
  void openDatabase()
  await Promise.all([readyCatalogue(), !me().objectId && restoreUser()])
  void initMusicHandPositionJSON() // the first page need not wait for them
}

/** Brings the phone's resources up to date and loads the catalogue. Always resolves: the app starts with what it has. */
export async function readyJSONData(splash: Splash) {
  const trace: StartTrace = { createdAt: formatDateTime(new Date()) }
  // the line is free while the phone unpacks, and where nothing answers, nobody waits for one after the other
  const viewer = askViewer()
  const asked = askVersion()
  asked.catch(() => {}) // `checkVersion` judges it
  // what the app brings along comes by the line, too; what is late goes on by itself, and is there when it has come
  const charts = soon(initMusicHandPositionJSON()).catch(console.error)
  const installing = soon(installedResources()).catch(console.error)
  try {
    const installed = await installing
    const published = await checkVersion(asked, viewer, splash, trace)
    trace.stepHistory = 'step1'
    if (installed && published && versionOf(published.packageVer) > versionOf(installed.packageVer))
      await updataResource(installed, published)
    await soon(loadCatalogue(trace))
    await charts
    trace.updatedAt = formatDateTime(new Date())
  } catch (error) {
    console.error('start: ', errorJSON(error))
    trace.readyJsonDataError = errorJSON(error)
  }
  storage.set('SWAP_OBJECT', trace)
  void openDatabase()
  void fetchCatalogue()
}

const AGAIN_AFTER = 5000 // ms

/** On a bad line the start goes on without the catalogue. A newcomer needs it as soon as they have signed up. */
async function fetchCatalogue() {
  while (!useAppStore().musicALLJSON.length) {
    await pause(AGAIN_AFTER)
    await readyCatalogue().catch(console.error)
  }
}

/** Later calls find it open. A newcomer's line is needed for signing in: then it comes with the first call. */
async function openDatabase() {
  if (!(await database.wasUsed())) return
  await initDatabase().catch((error) => console.error('data base: ', errorJSON(error)))
}

/** Answers the published resources, if they can be had. */
async function checkVersion(
  asked: ReturnType<typeof askVersion>,
  viewer: ReturnType<typeof askViewer>,
  splash: Splash,
  trace: StartTrace,
): Promise<ResourceList | undefined> {
  try {
    const version = await keepVersion(await asked, trace)
    refreshWelcomeHint(version)
    splash.showBanners(bannersFor(await viewer, version.appStartBanner))
    trace.stepHistory = 'step_get version'
    const update = offeredUpdate(version)
    if (update) splash.offerUpdate(update)
    return version.resourceList
  } catch (error) {
    trace.netVersionError = errorJSON(error)
    splash.showBanners(bannersFor(await viewer))
    return undefined
  }
}
