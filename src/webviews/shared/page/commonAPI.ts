import { pause } from '@/data/pause'
import { device, view, webviews } from '@/phone'

const { osName, model } = device.info()

/** What the web views of the practice engine share. Their opener may set the first two. */
export const commonAPI = {
  osType: osName,
  screen: model.includes('iPad') ? 'ipad' : 'phone',
  /** Minutes without a touch of the controls after which the score page closes. */
  pauseTimeout: 30,

  waitPlusReady: () => view.ready(),
  setWakelock: (on: boolean) => device.keepAwake(on),
  // none is hidden for later: every opening starts afresh
  hideWebviewById: closeWebview,
  closeWebviewById: closeWebview,

  /** The query of the page's address. */
  UrlSearch: (): Record<string, string> => Object.fromEntries(new URLSearchParams(location.search)),

  delaySeconds: (seconds: number) => pause(seconds * 1000),

  /** Drops calls that come within so many ms of the last one that counted. */
  throttle<A extends unknown[]>(run: (...args: A) => void, wait = 1000) {
    let last = -Infinity
    return (...args: A) => {
      if (Date.now() - last <= wait) return
      last = Date.now()
      run(...args)
    }
  },
}

function closeWebview(id: string) {
  webviews.get(id)?.close()
}
