import type { App } from 'vue'
import { findRoute } from './address'
import { watchBackButton } from './backButton'
import type { PageTable } from './contract'
import { appLife } from './hooks'
import PageStack from './PageStack.vue'
import { front, pages, resetStack } from './stack'

export { appHooks, pageHooks } from './hooks'
export { pages } from './stack'

/** Mounts the app, whose root shows the pages with `<PageStack />`, and opens the first page. */
export function startPages(app: App, table: PageTable) {
  const ended = new AbortController()
  app.onUnmount(() => {
    ended.abort()
    resetStack(table)
  })
  resetStack(table)
  app.component('PageStack', PageStack).mount('#app')
  appLife.fire('launch')
  appLife.fire('show')
  watchBackground(ended.signal)

  const openAddressed = addressOpener(table)
  watchBackButton(openAddressed, ended.signal)
  if (!openAddressed()) void pages.relaunch(`/${table.routes[0]!.route}`)
}

function watchBackground(signal: AbortSignal) {
  let away = false
  const change = () => {
    if (document.hidden === away) return
    away = document.hidden
    appLife.fire(away ? 'hide' : 'show')
    if (away) front()?.hide()
    else front()?.show()
  }
  document.addEventListener('visibilitychange', change, { signal })
}

/** While the app is developed, `/#/<route>?<query>` opens a page. Answers whether the address names one. */
function addressOpener(table: PageTable) {
  let prepared: Promise<void> | undefined

  async function open(address: string, marks = '') {
    await (prepared ??= table.prepare?.().catch(console.error))
    if (marks.includes('Q')) return pages.relaunch(address)
    await pages.relaunch(`/${table.tabs[0]!.route}`)
    await pages.open(address)
  }

  return () => {
    const address = location.hash.slice(1)
    const named = import.meta.env.MODE === 'release' ? undefined : findRoute(table.routes, address, {})
    if (named) void open(address, named.route.marks)
    return !!named
  }
}
