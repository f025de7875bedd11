import { createMemoryHistory, createRouter, createWebHashHistory, type RouterHistory } from 'vue-router'
import { dialogs, pages, view } from '@/phone'
import { arriving } from '@/phone/arriving'
import { ROUTES } from './routes'
import { tran } from './shared/store'

declare module 'vue-router' {
  interface RouteMeta {
    title: string
  }
}

const AGAIN_AFTER = 5000 // ms

// frames share the browser's back button with the phone, which serves it as its back key
const history = view.inPhone ? createMemoryHistory() : createWebHashHistory()
if (view.inPhone && location.hash) history.replace(location.hash.slice(1))
const canGoBack = watchWayBack(history)

export const router = createRouter({
  history,
  routes: [
    ...ROUTES.map(([name, path, title, screen]) => ({
      name,
      path,
      meta: { title },
      component: () => arriving(screen()),
    })),
    { path: '/:elsewhere(.*)*', redirect: '/train' },
  ],
})

router.beforeEach((to, from) => {
  // within a screen the title is its own
  if (to.name !== from.name) document.title = to.meta.title || 'RAdu'
  // written to the store again: it may have been cleared meanwhile, or still be nobody's
  if (to.name === 'apaperList' && to.query.type === 'reAnswer' && tran.questions) tran.getQuestionList(tran.questions)
})
router.afterEach(() => view.onBack(hasWayBack() ? goBack : undefined))
// in the messenger's own browser a screen can be sent on; what a teacher publishes has a card of its own
router.afterEach(async ({ name }) => {
  if (!('wx' in window) || ['createapaperList', 'createlistenCompare'].includes(String(name))) return
  const { commonShare } = await import('./shell/user/shareCard')
  await commonShare()
})
// its script didn't load
router.onError((_error, to, { matched }) => {
  dialogs.toast('网络错误请重试')
  // before the first screen there is nothing to tap
  if (!matched.length) setTimeout(() => void router.replace(to.fullPath), AGAIN_AFTER)
})

const isHome = () => router.currentRoute.value.name === 'train'
/** Whether the arrow leads to another screen. */
export const hasWayBack = () => canGoBack() && !isHome()

/** The arrow and the phone's back key: the screen before, or out of the app. */
export function goBack() {
  if (hasWayBack()) router.back()
  else if (view.inPhone) void pages.back()
  else void router.push({ name: 'train' })
}

/** Opened by a link, the first screen has nothing behind it. */
function watchWayBack(history: RouterHistory) {
  let steps = 0
  const { push } = history
  history.push = (...to) => {
    steps++
    push(...to)
  }
  history.listen((_to, _from, { delta }) => (steps += delta))
  return () => steps > 0
}
