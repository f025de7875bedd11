import { defineAsyncComponent, h, type Component } from 'vue'
import { arriving } from '@/phone/arriving'
// not by way of all of `@/ui`: a shared question shows after few bytes
import EmptyState from '@/ui/EmptyState.vue'

export type Load = () => Promise<{ default: Component }>

/** Until it is shown the next time. */
const Failed = () => h(EmptyState, { text: '网络错误请重试', drawing: 'offline' })
const Slow = () => h(EmptyState, { text: '网络有点慢，还在加载…' })
const SLOW = 4000 // ms
const known = new Map<Load, Component>()

/** The same as a component, which appears once it is loaded. */
export function loaded(load: Load): Component {
  const parts = { loadingComponent: Slow, delay: SLOW, errorComponent: Failed }
  if (!known.has(load)) known.set(load, defineAsyncComponent({ loader: () => arriving(load()), ...parts }))
  return known.get(load)!
}
