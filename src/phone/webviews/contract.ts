import type { QueryInput } from '../pages/contract'

export type WebviewApp =
  'music' | 'tuner' | 'metronome' | 'noiseDetect' | 'qrcode' | 'remarkVideo' | 'musicTheory' | 'musicScoreTrain'

export interface WebviewStyle {
  /** Changes nothing in a browser, whose back swipe is the back key. */
  popGesture?: 'none'
  width?: string
  height?: string
  /**
   * The view begins below the phone's status bar, which takes this colour and chooses its own text by it, whatever `style`
   * says. Without it the view runs under the bar.
   */
  statusbar?: { background: string; style?: 'light' | 'dark' }
}

export interface Webview {
  readonly id: string
  /** Puts the view on top. It never loads anew. */
  show(): void
  /** A hidden view goes on running at full size, timers included. */
  hide(): void
  /** The frame is gone when the call returns; `onClose` follows. */
  close(): void
  /**
   * `set('commonAPI.osType', 'ios')`. Calls and values are JSON and wait until the view's `ready` callers have run and
   * it has exposed the name. Then they take effect in their order, so what the opener sets wins over the view's own.
   */
  set(name: string, value: unknown): void
  /** `call('MainPageVue.manageSavePracticeHistory', 'save-current')`. Waits like `set`; errors go to the log. */
  call(name: string, ...args: unknown[]): void
  /** Runs once, after the closing call has returned, whoever closed the view. Answers its own removal. */
  onClose(run: () => void): () => void
}

export interface Webviews {
  get(id: string): Webview | undefined
  /** The uppermost shown one. */
  top(): Webview | undefined
  /** Starts loading and doesn't show. An id in use answers the view that has it, as it is. */
  create(app: WebviewApp, id: string, style?: WebviewStyle, query?: QueryInput): Webview
  /** Loads the app's page and scripts ahead, so that its first opening is quick. */
  prefetch(app: WebviewApp): void
  address(app: WebviewApp, query?: QueryInput, hashRoute?: string): string
}

/** The calling web view itself. */
export interface View {
  readonly inPhone: boolean
  /** Re-created by the system; always false in a browser. */
  readonly recovered: boolean
  /** The bridge-ready event, for late callers too. */
  ready(): Promise<void>
  /** Lets `set` and `call` reach the members of `target`, and nothing else. */
  expose(name: string, target: object): void
  /**
   * Takes the back key over this view, or gives it back: then the view closes, or the page that embeds it. That page can't
   * be left by `pages.back()` either while the view has the key.
   */
  onBack(run: (() => void) | undefined): void
  /** To the page that embeds this view: the `message` event of its `WebviewBox`. */
  post(data: unknown): void
  close(): void
}
