import type { Component } from 'vue'

export type Query = Record<string, string> // as a page receives it
export type QueryInput = Record<string, string | number | boolean | undefined>
export type Go = (route: string, query?: QueryInput) => Promise<void>
export interface Pages {
  open: Go
  redirect: Go
  relaunch: Go
  switchTab(route: string): Promise<void>
  back(steps?: number): Promise<void>
  setTitle(text: string): void
  scrollToTop(ms?: number): void
  startPullDownRefresh(): void
  stopPullDownRefresh(): void
}
export type Hook = (run: () => void) => void
export interface PageTable {
  routes: { route: string; page: () => Promise<{ default: Component }>; title?: string; marks?: string }[]
  tabs: { route: string; text: string; icon: string; selectedIcon: string }[]
  defaultTitle: string
  /** Restores the user and loads the catalogue, without splash and countdown: for a page opened by its address. */
  prepare?: () => Promise<void>
}

/** Called in a page's setup, and by its child components. */
export interface PageHooks {
  onLoad(run: (query: Query) => void): void
  onShow: Hook
  onReady: Hook
  onHide: Hook
  onUnload: Hook
  onPullDownRefresh: Hook
  /** `true` holds the page. */
  onBackPress(run: () => boolean): void
}
/** Called in the setup of the app's root component. */
export interface AppHooks {
  onLaunch: Hook
  onAppShow: Hook
  onAppHide: Hook
}
