import { pause } from '@/data/pause'
import { device, dialogs, storage, webviews, type PageParams } from '@/phone'
import { agreesToListen, getAudioAuthorityWithPermissionHint, PRACTICE_HINT } from '../permissions'
import { queueRunUpload } from '../sync/inStep'
import { loadScore } from '../webviews'

const SCORE_PAGE = 'MUSIC_WEBVIEW'
const POLL = 50

/** In what the pages differ. */
export interface Opening {
  /**
   * Runs before anything else; answers whether the piece can be opened, or why not. Nobody is told who has gone back
   * meanwhile.
   */
  makeReady?: () => Promise<boolean | string>
  /** What stands on the screen until then. */
  notice?: string
  /** Says what the microphone is for, once the piece is ready. */
  explains?: boolean
  /** Offers the piece again at the next start of the app. */
  remember?: boolean
  /** The setting for a large screen: an Android phone turns at once, and with `turnsTablet` a tablet turns too. */
  projection?: boolean
  turnsTablet?: boolean
  /** An Android phone loads the piece again every 500 ms until the score page is on top. */
  insists?: boolean
  /** Runs once, when the user has left the score page. */
  onClose?: () => void
}

let isOpening = false
let isTurned = false
let stopWaiting = () => {}

/**
 * Answers whether the piece was handed to the score page. A second tap on the way there changes nothing; the back key
 * gives up what isn't ready yet.
 */
export async function openPiece(piece: PageParams, opening: Opening = {}): Promise<boolean> {
  if (isOpening) return false
  isOpening = true
  // its scripts come along with the score
  webviews.prefetch('music')
  dialogs.showLoading(opening.notice ?? '加载乐谱中...', { mask: true })
  let giveBackKey = () => {}
  const givenUp = new Promise<false>((resolve) => (giveBackKey = dialogs.takeBack(() => resolve(false))))
  try {
    const ready = !opening.makeReady || (await Promise.race([opening.makeReady(), givenUp]))
    if (typeof ready === 'string') dialogs.toast(ready)
    if (ready !== true || (opening.explains && !(await agreesToListen()))) return false
    if (opening.remember) storage.set('lastTrainMusic', piece)
    if (!(await mayListen())) return false
    await handOver(piece, opening)
    return true
  } finally {
    isOpening = false
    dialogs.hideLoading()
    giveBackKey()
  }
}

const mayListen = () =>
  getAudioAuthorityWithPermissionHint(PRACTICE_HINT).then(
    () => true,
    (refusal: unknown) => {
      console.info('microphone refused: ', refusal)
      return false
    },
  )

async function handOver(piece: PageParams, opening: Opening) {
  // a wait for another piece would load that one over this
  stopWaiting()
  const isPhone = piece.deviceType === 'phone'
  if (isPhone && device.info().osName === 'android') {
    if (opening.projection) turn()
    await pause(200)
    device.setFullScreen(true)
    loadUntilOnTop(piece, opening)
  } else {
    if (isPhone || (opening.projection && opening.turnsTablet)) {
      turn()
      await pause(100)
    }
    load(piece, opening.onClose)
  }
  // the view shows itself a moment later
  await pause(POLL)
}

function turn() {
  isTurned = true
  device.setFullScreen(true)
  device.lockOrientation('landscape-primary')
}

function load(piece: PageParams, onClose?: () => void) {
  const view = loadScore(piece)
  view?.onClose(() => {
    // the score page does so too, unless it could not even start
    if (isTurned) device.lockOrientation('portrait-primary')
    isTurned = false
    device.setFullScreen(false)
    onClose?.()
    // teachers see it soon, whatever page the piece was opened from
    if (piece.pageType === 'DETECT') queueRunUpload()
  })
  return view
}

/** Android phones can be slow to show a view. */
function loadUntilOnTop(piece: PageParams, { insists, onClose }: Opening) {
  let polls = 0
  const stop = (stopWaiting = () => clearInterval(timer))
  const timer = setInterval(poll, POLL)
  poll()

  function poll() {
    if (webviews.top()?.id === SCORE_PAGE) return stop()
    polls++
    if (polls > 1) {
      if (insists && polls % 10 === 1) loadScore(piece)
      return
    }
    const view = load(piece, () => {
      stop()
      onClose?.()
    })
    // it never comes on top
    if (!view) stop()
  }
}
