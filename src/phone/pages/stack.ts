import { nextTick, shallowReactive, shallowRef } from 'vue'
import { phoneError } from '../error'
import { dialogs } from '../index'
import { findRoute } from './address'
import type { Go, Pages, PageTable, Query } from './contract'
import { openNewBuild } from './newBuild'
import { Page, type Route } from './page'

/** Every live page, in the order of creation: one that changed its place in the document would lose its scrolling. */
export const live = shallowReactive<Page[]>([])
/** From the lowest page to the one in front. Tabs that are not in front live on outside of it. */
const stack = shallowRef<Page[]>([])
let table: PageTable = { routes: [], tabs: [], defaultTitle: '' }

export const front = () => stack.value.at(-1)
export const tabs = () => table.tabs

export function resetStack(next: PageTable) {
  table = next
  for (const page of live.splice(0)) page.sink()
  stack.value = []
}

let last = Promise.resolve()
let waiting: { what?: string; done: Promise<void> } | undefined

/** Turns happen in the order in which they were asked for. A second tap on the same link asks for nothing new. */
function turn(run: () => Promise<void>, what?: string) {
  if (what && waiting?.what === what) return waiting.done
  const mine = { what, done: last.then(run) }
  waiting = mine
  last = mine.done
    .catch(() => {})
    .then(() => {
      if (waiting === mine) waiting = undefined
    })
  return mine.done
}

/** For a script that didn't load. Neither a tab page alone nor the start of the app has anything to lose. */
export const lookForNewBuild = () => openNewBuild(stack.value.length < 2 && (front()?.has('Q') ?? true))

async function create(route: Route, query: Query) {
  const { default: component } = await route.page().catch(async (error) => {
    // hardly any caller waits for the page
    if (!(await lookForNewBuild())) dialogs.toast('网络错误请重试')
    throw phoneError('failed', `${route.route}: ${error}`)
  })
  return new Page(route, component, query, table.defaultTitle)
}

/** Ends every page that is neither in the new stack nor a tab that stays. */
async function turnTo(next: Page[], { forward = true, keepTabs = true } = {}) {
  const before = front()
  const top = next.at(-1)!
  const gone = live.filter((page) => !next.includes(page) && !(keepTabs && page.has('T')))
  for (const page of gone.reverse()) {
    page.life.fire('unload')
    live.splice(live.indexOf(page), 1)
  }
  if (before !== top && !gone.includes(before!)) before?.hide()

  for (const page of stack.value) if (!next.includes(page)) page.sink()
  stack.value = next
  // also above the web view that asked for it; going back finds everything where it was
  if (forward) top.raise({ onBack: () => void pages.back(), leaves: next.length === 1 || top.has('Q') })
  if (live.includes(top)) top.show()
  else live.push(top)
  await nextTick()
}

const go =
  (way: 'open' | 'redirect' | 'relaunch'): Go =>
  async (text, input = {}) => {
    const found = findRoute(table.routes, text, input, front()?.route.route)
    if (!found) throw phoneError('missing', `There is no page "${text}".`)
    const { route, query } = found

    const run = async () => {
      const isTab = route.marks?.includes('T')
      if (way === 'relaunch') return turnTo([await create(route, query)], { keepTabs: false })
      if (isTab) return turnTo([live.find((page) => page.route === route) ?? (await create(route, query))])
      const page = await create(route, query)
      const stays = way === 'open' || front()?.has('T')
      await turnTo([...(stays ? stack.value : stack.value.slice(0, -1)), page])
    }
    await turn(run, `${way} ${route.route} ${JSON.stringify(query)}`)
  }

export const pages: Pages = {
  open: go('open'),
  redirect: go('redirect'),
  relaunch: go('relaunch'),
  switchTab: (route) => pages.open(route),
  back: (steps = 1) =>
    turn(async () => {
      if (front()?.holdsBack()) return
      const next = stack.value.slice(0, Math.max(1, stack.value.length - steps))
      if (next.length < stack.value.length) await turnTo(next, { forward: false })
    }),
  setTitle(text) {
    const page = front()
    if (page) page.title.value = text
  },
  scrollToTop: (ms) => front()?.scrollToTop(ms === 0 ? 'instant' : 'smooth'),
  startPullDownRefresh: () => front()?.refresh(),
  stopPullDownRefresh() {
    // the page that refreshed may no longer be in front
    for (const page of live) page.refreshing.value = false
  },
}
