import { defineAsyncComponent, h, type Component } from 'vue'
// not by way of all of `@/ui`: a shared question shows after few bytes
import EmptyState from '@/ui/EmptyState.vue'
import NotYet from './NotYet.vue'

type Load = () => Promise<{ default: Component }>

// screens, tabs of the home screen, answer widgets, answer views: a new file is found by itself
const files = import.meta.glob<{ default: Component }>([
  '../{exercises,shell}/**/*{Page,Tab}.vue',
  '../notation/{answers,choice,construction,rhythm}/*.vue',
])

/** Loads a component by its path in this app; one that isn't there yet says so. */
export const load =
  (path: string): Load =>
  () =>
    files[`../${path}.vue`]?.() ?? Promise.resolve({ default: NotYet })

/** Until it is shown the next time. */
const Failed = () => h(EmptyState, { text: '网络错误请重试', drawing: 'offline' })
const found = new Map<string, Component>()

/** The same as a component, which appears once it is loaded. */
export function component(path: string): Component {
  if (!found.has(path))
    found.set(path, defineAsyncComponent({ loader: async () => (await load(path)()).default, errorComponent: Failed }))
  return found.get(path)!
}
