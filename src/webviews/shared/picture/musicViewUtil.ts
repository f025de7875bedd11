import { type Webview, webviews } from '@/phone'

/** The score page, for the other web views. */
export const musicViewUtil = {
  /** As it is, or a new one that nobody sees yet. */
  getMusicScoreWebview: (): Webview =>
    webviews.create('music', 'MUSIC_WEBVIEW', { popGesture: 'none', width: '100%', height: '100%' }),

  /** Lets the score page show the metre of its score again. */
  setMetronome() {
    musicViewUtil.getMusicScoreWebview().call('MainPageVue.initBottomData')
  },
}
