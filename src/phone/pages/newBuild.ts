import { dialogs } from '../index'

/** The app's own script bears another name in every build. */
async function isOutdated(): Promise<boolean> {
  const own = document.querySelector('script[type="module"][src]')?.getAttribute('src')
  if (!own) return false
  try {
    const answer = await fetch(location.pathname, { cache: 'no-cache' })
    return answer.ok && !(await answer.text()).includes(own)
  } catch {
    return false
  }
}

/** Once is enough: a server that still sends both builds would have the app load for ever. */
const wasReloaded = () =>
  performance.getEntriesByType('navigation').some((entry) => (entry as PerformanceNavigationTiming).type === 'reload')

let isAsking = false

/**
 * When a script can't be loaded because a new build took the place of this one, the new one is opened. With `isFree` the
 * pages have nothing to lose, and no frame is open in which somebody plays or writes; else the user is asked. Answers
 * whether that was the reason.
 */
export async function openNewBuild(isFree: boolean, reload = () => location.reload()): Promise<boolean> {
  if (!(await isOutdated())) return false
  if (isFree && !frames.length && !wasReloaded()) reload()
  else if (!isAsking) {
    isAsking = true
    const content = '应用已更新，重新打开后才能继续。没有保存的内容会丢失。'
    void dialogs.modal({ title: '提示', content, confirmText: '重新打开', cancelText: '稍后' }).then((choice) => {
      isAsking = false
      if (choice === 'confirm') reload()
    })
  }
  return true
}
