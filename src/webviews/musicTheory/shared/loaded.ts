import { defineAsyncComponent, h, type Component } from 'vue'
// not by way of all of `@/ui`: a shared question shows after few bytes
import EmptyState from '@/ui/EmptyState.vue'

export type Load = () => Promise<{ default: Component }>

/** Until it is shown the next time. */
const Failed = () => h(EmptyState, { text: '网络错误请重试', drawing: 'offline' })
const known = new Map<Load, Component>()

/** The same as a component, which appears once it is loaded. */
export function loaded(load: Load): Component {
  if (!known.has(load)) known.set(load, defineAsyncComponent({ loader: load, errorComponent: Failed }))
  return known.get(load)!
}
