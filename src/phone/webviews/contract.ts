import type { QueryInput } from '../pages/contract'

export type WebviewApp =
  'music' | 'tuner' | 'metronome' | 'noiseDetect' | 'qrcode' | 'remarkVideo' | 'musicTheory' | 'musicScoreTrain'
export interface WebviewStyle {
  popGesture?: 'none'
  width?: string
  height?: string
  statusbar?: { background: string; style?: 'light' | 'dark' }
}
export interface Webview {
  readonly id: string
  show(): void
  hide(): void
  close(): void
  set(name: string, value: unknown): void // set('commonAPI.osType', 'ios')
  call(name: string, ...args: unknown[]): void // call('MainPageVue.manageSavePracticeHistory', 'save-current')
  onClose(run: () => void): () => void // answers its own removal
}
export interface Webviews {
  get(id: string): Webview | undefined
  top(): Webview | undefined // top: the uppermost shown one
  create(app: WebviewApp, id: string, style?: WebviewStyle, query?: QueryInput): Webview
  prefetch(app: WebviewApp): void
  address(app: WebviewApp, query?: QueryInput, hashRoute?: string): string
}
export interface View {
  // the calling web view itself
  readonly inPhone: boolean
  readonly recovered: boolean // re-created by the system; always false in a browser
  ready(): Promise<void> // the bridge-ready event, for late callers too
  expose(name: string, target: object): void // lets set and call reach it
  onBack(run: () => void): void // back key over this view; without it the view closes
  post(data: unknown): void
  close(): void // post: to the page that embeds it
}
