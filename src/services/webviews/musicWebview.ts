import { device, files, storage, webviews, type PageParams, type Webview } from '@/phone'
import { initDatabase } from '@/practice'
import { userDeviceType, type UserDeviceType } from '../device'

// web views end by closing, never by hiding: each opening starts a fresh page, and its opener hears of the end

const SCORE_PAGE = 'MUSIC_WEBVIEW'
const HIDDEN_PAGE = 'P-FIND-UPLOAD'

/** Opens the score page with a piece; `params` gets the paths of the piece's files. What goes wrong is only logged. */
export function loadScore(params: PageParams): Webview | undefined {
  let view: Webview | undefined
  try {
    addPaths(params)
    // before the view is there: a page reads it as soon as it starts
    storage.set('LOAD_MUSIC_PARAMS', params)
    const shown = (view = getMusicScoreWebview(params.deviceType))
    setTimeout(() => {
      shown.set('commonAPI.osType', device.info().osName)
      shown.set('commonAPI.screen', userDeviceType.toLowerCase())
      shown.show()
    }, 10)
  } catch (error) {
    console.error('err emit: ', error)
  }
  return view
}

function addPaths(params: PageParams) {
  const { musicScoreId: id, musicInstrument: instrument } = params
  // they come from the score library's server
  for (const name of [id, instrument]) if (name && !files.isName(name)) throw new Error(`${name} is no file's name`)
  const documents = files.toFullPath('_documents/')
  Object.assign(params, {
    musicId: id,
    musicScorePath: `${documents}cloudMusicXML/${id}.d`,
    tonePath: `${documents}tone/${instrument}.tone`,
    handPostionPath: `${documents}musicHandPosition/${instrument}HP.json`,
  })
}

/** The view as it is, or a new one that nobody sees yet. */
export const getMusicScoreWebview = (deviceType?: UserDeviceType, id = SCORE_PAGE): Webview =>
  webviews.create('music', id, {
    popGesture: 'none',
    width: '100%',
    height: '100%',
    ...(deviceType === 'iPad' && { statusbar: { background: '#000', style: 'light' } }),
  })

export const closeMusicWebview = () => webviews.get(SCORE_PAGE)?.close()

/** Lets the score page show the metre of its score again. */
export const setMetronome = () => getMusicScoreWebview().call('MainPageVue.initBottomData')

/** Lets a hidden score page save the runs that an earlier one could not. Resolves once it is closed. */
export async function uploadHistoryData(): Promise<void> {
  if (!storage.get('PRACTICE_DETAIL_CACHE')?.length) return
  // a newcomer's may still be on its way, longer than the page stays
  await initDatabase().catch(console.error)
  // even hidden it would take time from somebody who plays
  if (webviews.get(SCORE_PAGE)) return
  const view = getMusicScoreWebview('phone', HIDDEN_PAGE)
  const closed = new Promise<void>((resolve) => view.onClose(resolve))
  view.call('MainPageVue.manageSavePracticeHistory', 'save-current')
  // it does so by itself, unless it can't be loaded
  setTimeout(() => view.close(), 5000)
  await closed
}
