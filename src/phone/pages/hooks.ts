/*
 * Lets components ask for the events of their page or of the app, and fires these in the order of
 * asking. Each page has a `PageLife` of its own, which `pageHooks` find by injection under `PAGE`;
 * the app has the single `appLife`.
 */
import { inject, onScopeDispose, type InjectionKey } from 'vue'
import type { AppHooks, PageHooks, Query } from './contract'

interface PageEvents {
  load: [Query]
  show: []
  ready: []
  hide: []
  unload: []
  pullDown: []
  back: []
}
interface AppEvents {
  launch: []
  show: []
  hide: []
}

/** Who wants to hear what, in the order in which they asked. */
class Hooks<Events extends Record<keyof Events, unknown[]>> {
  private runs: { event: keyof Events; run: (...args: never[]) => unknown }[] = []

  /** Until the component that asked is gone. */
  on<E extends keyof Events>(event: E, run: (...args: Events[E]) => unknown) {
    const added = { event, run }
    this.runs.push(added)
    // Compares the entry and not `run`, so a function that was added twice loses only the one
    // whose component is gone.
    onScopeDispose(() => (this.runs = this.runs.filter((r) => r !== added)))
  }

  /** The answers; what one of them throws keeps nothing from the others. */
  fire<E extends keyof Events>(event: E, ...args: Events[E]): unknown[] {
    return this.runs
      .filter((r) => r.event === event)
      .map(({ run }) => {
        try {
          return (run as (...args: Events[E]) => unknown)(...args)
        } catch (error) {
          // A hook that throws leaves `undefined` among the answers, so a failing `back` does not
          // count as the `true` that holds a page.
          console.error(error)
        }
      })
  }
}

export class PageLife extends Hooks<PageEvents> {}
export const appLife = new Hooks<AppEvents>()

export const PAGE: InjectionKey<PageLife> = Symbol('page')

const pageHook =
  <E extends keyof PageEvents>(event: E) =>
  (run: (...args: PageEvents[E]) => unknown) => {
    // `inject` reaches child components too, but works only while a setup runs, not after an
    // `await` in it.
    const page = inject(PAGE, undefined)
    if (!page) throw new Error(`The hook for "${event}" belongs in the setup of a page or of its child components.`)
    page.on(event, run)
  }

export const pageHooks: PageHooks = {
  onLoad: pageHook('load'),
  onShow: pageHook('show'),
  onReady: pageHook('ready'),
  onHide: pageHook('hide'),
  onUnload: pageHook('unload'),
  onPullDownRefresh: pageHook('pullDown'),
  onBackPress: pageHook('back'),
}

export const appHooks: AppHooks = {
  onLaunch: (run) => appLife.on('launch', run),
  onAppShow: (run) => appLife.on('show', run),
  onAppHide: (run) => appLife.on('hide', run),
}
