import { nextTick, shallowReactive, shallowRef } from 'vue'
import { pause } from '@/data/pause'
import { phoneError } from '../error'
import { dialogs } from '../index'
import { findRoute } from './address'
import { arrival, coming } from './coming'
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

/**
 * Turns happen in the order in which they were asked for, but nobody waits for a page that is still on its way. A second
 * tap on the same link asks for nothing new.
 */
function turn(run: () => Promise<void>, what?: string) {
  if (what && waiting?.what === what) return waiting.done
  coming.value?.giveUp()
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

async function create(route: Route, query: Query, firm: boolean) {
  const code = await arrival(route, route.page(), firm).catch(async (error) => {
    // hardly any caller waits for the page
    if (!(await lookForNewBuild())) dialogs.toast('网络错误请重试')
    throw phoneError('failed', `${route.route}: ${error}`)
  })
  return code && new Page(route, code.default, query, table.defaultTitle)
}

/** Loading the other tabs' code waits so long (ms), so that the tab in front gets its data first. */
const TABS_AFTER = 1000

/** People go to another tab next. One after the other, so that a tap waits for no more than one. */
async function fetchTabs() {
  await pause(TABS_AFTER)
  for (const route of table.routes) if (route.marks?.includes('T')) await route.page().catch(console.warn)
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
  // what they were loading would block the page below until the network gives up
  if (gone.length) dialogs.hideLoading()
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
      // it follows something that is done: a sign-in, another camp
      const isNew = way === 'relaunch'
      const kept = isTab && !isNew && live.find((page) => page.route === route)
      const page = kept || (await create(route, query, isNew))
      if (!page) return
      if (isTab && !kept) void fetchTabs()
      if (isTab || isNew) return turnTo([page], { keepTabs: !isNew })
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
