import { shallowRef, type Component } from 'vue'
import { addLayer, removeLayer, type Layer } from '../layers'
import type { PageTable, Query } from './contract'
import { PageLife } from './hooks'

export type Route = PageTable['routes'][number]

let count = 0

/** One live page: what happens to it, and what its view shows. */
export class Page {
  readonly key = ++count
  readonly life = new PageLife()
  /** Only while it is part of the stack. */
  readonly layer = shallowRef<Layer>()
  readonly refreshing = shallowRef(false)
  readonly title
  private scroller: HTMLElement | null = null
  private shown = false

  constructor(
    readonly route: Route,
    readonly component: Component,
    private query: Query,
    defaultTitle: string,
  ) {
    this.title = shallowRef(route.title ?? defaultTitle)
  }

  has(mark: 'Q' | 'T' | 'H' | 'S' | 'R') {
    return !!this.route.marks?.includes(mark)
  }

  /** Its setup is through, its first rendering not yet. */
  begin() {
    this.life.fire('load', this.query)
    this.show()
  }

  ready(scroller: HTMLElement | null) {
    this.scroller = scroller
    this.life.fire('ready')
  }

  show() {
    if (this.shown) return
    this.shown = true
    this.life.fire('show')
  }

  hide() {
    if (!this.shown) return
    this.shown = false
    this.life.fire('hide')
  }

  refresh() {
    this.refreshing.value = true
    this.life.fire('pullDown')
  }

  scrollToTop(behavior: ScrollBehavior) {
    this.scroller?.scrollTo({ top: 0, behavior })
  }

  holdsBack() {
    return this.life.fire('back').includes(true)
  }

  /** Above every other page and web view. */
  raise(layer: { onBack(): void; leaves: boolean }) {
    this.sink()
    this.layer.value = addLayer(layer)
  }

  sink() {
    if (this.layer.value) removeLayer(this.layer.value)
    this.layer.value = undefined
  }
}
