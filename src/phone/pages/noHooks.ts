import type { AppHooks, PageHooks } from './contract'

const hook = () => {}

/** For documents without native pages, whose hooks never fire. */
export const noHooks: PageHooks & AppHooks = {
  onLoad: hook,
  onShow: hook,
  onReady: hook,
  onHide: hook,
  onUnload: hook,
  onPullDownRefresh: hook,
  onBackPress: hook,
  onLaunch: hook,
  onAppShow: hook,
  onAppHide: hook,
}
