import { dialogs, webviews } from '../index'

/** The app's own script bears another name in every build. */
async function isOutdated(): Promise<boolean> {
  const own = document.querySelector('script[type="module"][src]')?.getAttribute('src')
  if (!own) return false
  const answer = await fetch(location.pathname, { cache: 'no-cache' }).catch(() => undefined)
  return !!answer?.ok && !(await answer.text()).includes(own)
}

/**
 * When a page can't be loaded because a new build took the place of this one, the new one is opened. Nothing is lost on a
 * tab page alone; anywhere else the user is asked. Answers whether that was the reason.
 */
export async function openNewBuild(isOnTab: boolean, reload = () => location.reload()): Promise<boolean> {
  if (!(await isOutdated())) return false
  if (isOnTab && !webviews.top()) {
    reload()
    return true
  }
  const content = '应用已更新，重新打开后才能进入这个页面。没有保存的内容会丢失。'
  void dialogs
    .modal({ title: '提示', content, confirmText: '重新打开', cancelText: '稍后' })
    .then((choice) => choice === 'confirm' && reload())
  return true
}
