import type { Component } from 'vue'

/** As a page receives it: an absent key is absent, not "". */
export type Query = Record<string, string>
/** `undefined` is left out. Pass values as they are, whatever they hold: nobody else encodes them. */
export type QueryInput = Record<string, string | number | boolean | undefined>

/**
 * The route may start with "/", be relative to the page in front (`../taskDetail/taskDetail`) or carry a query in its
 * text. An unknown one rejects with `missing`. Resolves when the page is ready, or when people went elsewhere before its
 * code had come; nothing waits for its asynchronous `onLoad`.
 */
export type Go = (route: string, query?: QueryInput) => Promise<void>

/** The stack of live pages. A page below stays as it is, with timers and scroll position. */
export interface Pages {
  /** On top of the page in front. A tab route switches to its tab. */
  open: Go
  /** In place of the page in front. A tab route switches to its tab; a tab in front stays below the new page. */
  redirect: Go
  /** Drops every page, tabs too, and creates the target anew. The only way that people can't take back. */
  relaunch: Go
  /** Closes the pages above the tabs. A tab lives from its first showing until `relaunch`. */
  switchTab(route: string): Promise<void>
  /** Asks the page in front (`onBackPress`) like the back key does; the lowest page stays. */
  back(steps?: number): Promise<void>
  /** In the bar of the page in front. */
  setTitle(text: string): void
  /** 0 ms: at once. Otherwise the scrolling is smooth, at the browser's own pace. */
  scrollToTop(ms?: number): void
  /** Raises the same event as the user's pull; the sign stays until `stopPullDownRefresh`. */
  startPullDownRefresh(): void
  stopPullDownRefresh(): void
}

export interface PageTable {
  /**
   * The first route is the entry. Marks: Q back leaves the app, T tab page, H no title bar, S does not scroll,
   * R pull-down refresh. Without a title the bar shows the default one.
   */
  routes: { route: string; page: () => Promise<{ default: Component }>; title?: string; marks?: string }[]
  /** The first tab lies below a page that is opened by its address. */
  tabs: { route: string; text: string; icon: string; selectedIcon: string }[]
  defaultTitle: string
  /** Restores the user and loads the catalogue, without splash and countdown: for a page opened by its address. */
  prepare?: () => Promise<void>
}

export type Hook = (run: () => void) => void

/**
 * For the setup of a page and of its child components, which hear what happens after they were mounted.
 *
 * - Opening: `onHide` below; setup, `onLoad`, `onShow`, mounted, `onReady` of the new page.
 * - Going back: `onUnload` above, `onShow` below.
 * - A web view over a page raises no event on it.
 */
export interface PageHooks {
  onLoad(run: (query: Query) => void): void
  /** Also when the app returns from the background. */
  onShow: Hook
  onReady: Hook
  /** Also when the app goes to the background. */
  onHide: Hook
  onUnload: Hook
  onPullDownRefresh: Hook
  /**
   * Hears the back key, the arrow of the title bar and `pages.back` alike; `true` holds the page. So a page that asks
   * first needs a "leave now" flag for its own `back`.
   */
  onBackPress(run: () => boolean): void
}

/** For the setup of the app's root component: root mounted, `onLaunch`, `onAppShow`, entry page. */
export interface AppHooks {
  onLaunch: Hook
  onAppShow: Hook
  onAppHide: Hook
}
